#pragma once

namespace game::WinMgr {

void ShowAchieveGoalsWin(bool showAchievements);  // else the quests

}  // namespace game::WinMgr
