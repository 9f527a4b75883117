/*
 * Runs the steps before opening: other windows close first, then input is dropped.
 */
#include "ui/manager/WinMgrOpening.h"

#include "presentation/input/GameInputArbitrator.h"

namespace game {

void WinMgr::PrepareOpening(int steps) {
    if (steps & CLOSE_OTHERS) CloseUIs();
    if (steps & DROP_INPUT) GameInputArbitrator::OnOpenWindow();
}

}  // namespace game
