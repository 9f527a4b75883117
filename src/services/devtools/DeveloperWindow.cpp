/*
 * Creates a developers' window from its template, beside the HUD and at the height of popups.
 */
#include "services/devtools/DeveloperWindow.h"

#include "content/bundles/UIAssetMgr.h"
#include "core/UtilPlatform.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowLayer.h"

namespace game {

engine::SceneObject* LoadDeveloperWindow(const char* templateName) {
    const engine::SceneObject* hud = WinMgr::GetWindow(WindowId::hudWin);
    // The HUD's parent is needed to hold the window, so before there is a HUD the result is null
    // and a later call can try again.
    if (!Util::HasDeveloperTools() || !hud) return nullptr;
    engine::SceneObject* window = UIAssetMgr::Instantiate(templateName, hud->Parent());
    if (!window) return nullptr;
    window->SetName(templateName);
    window->AddComponent<WindowLayer>()->height = WindowLayer::Height::Popups;
    return window;
}

}  // namespace game
