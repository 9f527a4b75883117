#pragma once

namespace game {

class EntityController;

namespace WinMgr {

void ShowWonderComplete(EntityController& ec);
void ShowWonderReplaceWin(EntityController& ec);

}  // namespace WinMgr
}  // namespace game
