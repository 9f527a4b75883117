/*
 * Registers a window with the manager while it is enabled, so that the back key can close it, and
 * hides it through the same Close that its button uses. Init needs the bound fields, so it runs
 * after them.
 */
#include "ui/manager/WindowController.h"

#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WinMgr.h"

namespace game {

void WindowController::Init() {
    if (closeButton) {
        engine::TouchEvents::Of(*closeButton).AddOnClick(engine::Callback<>(this, [this] {
            Close();
            Main::SetMainCameraRender(true);
        }));
    }
    WinMgr::BlockInput(Object());
}

void WindowController::Close() {
    WinMgr::SetActiveAnimated(&Object(), false);
}

bool WindowController::IsShown() const {
    return Object().IsActiveSelf();
}

void WindowController::SetTitle(std::string_view text) {
    if (titleLabel) titleLabel->SetText(text);
}

void WindowController::OnEnable() {
    // The manager keeps this action, so it holds a checked reference: if the controller is gone,
    // nothing happens.
    WinMgr::AddOpenedWindowWithAction(&Object(), [window = engine::Ref<WindowController>(this)] {
        if (window) window->Close();
    });
}

void WindowController::OnDisable() {
    WinMgr::RemoveOpenedWindow(&Object());
}

}  // namespace game
