/*
 * Opens the window that explains an entity or a kind, then hands it what to explain. If there is
 * no window, the request is dropped.
 */
#include "ui/WinMgrInfo.h"

#include "ui/InfoWinController.h"

namespace game {
namespace {

InfoWinController* OpenInfoWin() {
    InfoWinController* window = WinMgr::infoWin();
    if (window) WinMgr::SetActiveAnimated(&window->Object(), true);
    return window;
}

}  // namespace

void WinMgr::ShowInfoWin(EntityController& go) {
    if (InfoWinController* window = OpenInfoWin()) window->SetGameObject(go, false);
}

void WinMgr::ShowInfoWinSimple(EntityController& go) {
    if (InfoWinController* window = OpenInfoWin()) window->SetGameObject(go, true);
}

void WinMgr::ShowInfoWinSimple(TagEnum tag, int level, double secondsLeft) {
    if (InfoWinController* window = OpenInfoWin()) window->SetGameObjectSimple(tag, level, secondsLeft);
}

std::string WinMgr::GetMoreInfoKey() {
    // A mere question shouldn't load the window, hence Load::Never; one that isn't loaded gives an
    // empty key.
    const InfoWinController* window = infoWin(Load::Never);
    return window ? window->GetMoreInfoKey() : std::string();
}

}  // namespace game
