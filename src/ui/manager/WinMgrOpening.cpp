#include "ui/manager/WinMgrOpening.h"

#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "presentation/input/GameInputArbitrator.h"

namespace game {

void WinMgr::PrepareOpening(int steps) {
    if (steps & CLOSE_OTHERS) CloseUIs();
    if (steps & DROP_INPUT) GameInputArbitrator::OnOpenWindow();
}

void WinMgr::ShowOpening(engine::SceneObject& window, int steps) {
    if (steps & HIDE_CITY) Main::SetMainCameraRender(false);
    SetActiveAnimated(&window, true);
}

}  // namespace game
