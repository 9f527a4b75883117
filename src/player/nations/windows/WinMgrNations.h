#pragma once

#include <functional>

#include "config/tags/TagEnum.h"

// Opening and closing the windows about nations.
namespace game::WinMgr {

using NationAction = std::function<void(TagEnum)>;  // a nation was chosen; without an action it becomes the player's

// Only a revolution can be closed without a choice. It begins with the nation that is shown, else with the player's
// own.
void ShowNationSelect(bool isRevolution, NationAction onChosen = {}, TagEnum shown = {});
void ShowNationSelectInfo();  // to read
void HideNationSelect();
void UpdateNationSelectWin();                                        // if it is open
void ShowNationInfoWin(TagEnum nation, NationAction onChosen = {});  // a single one
void HideNationInfoWin();

}  // namespace game::WinMgr
