/*
 * Runs the loading window: makes it on first use, shows and hides it, and passes progress, steps
 * and tips on to its controller. All of this shares s_loadingWindow. Functions that show the
 * window go through loadingWin, which makes it when needed, while those that only report to it
 * test the reference and do nothing without a window.
 */
#include "app/LoadingWinController.h"
#include "app/Main.h"
#include "app/MainContext.h"
#include "core/DBG.h"
#include "engine/SceneObject.h"
#include "engine/ui/Label.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/Templates.h"
#include "ui/HudWinController.h"
#include "ui/WinMgr.h"

namespace game {
namespace {

constexpr float SOFT_RESET_ESTIMATE = 10;

engine::Ref<LoadingWinController> s_loadingWindow;

void SetLoadingWindow(bool active, bool withBackground) {
    // Hiding must not make a window merely to switch it off.
    if (!active && !s_loadingWindow) return;
    LoadingWinController* window = WinMgr::loadingWin();
    // The window may fail to be made, so callers of loadingWin test its result as well.
    if (!window) return;
    window->Object().SetActive(active);
    if (!active) return;
    window->ShowBackgroundContent(withBackground);
    window->ShowProgBar(true);
}

}  // namespace

LoadingWinController* WinMgr::loadingWin() {
    // An empty reference leads to another attempt, so a failed one is repeated on the next call.
    if (!s_loadingWindow) {
        engine::SceneObject* root = Main::Context().uiRoot.Get();
        s_loadingWindow = engine::Templates::Instantiate<LoadingWinController>("LoadingWin", root);
    }
    return s_loadingWindow.Get();
}

bool WinMgr::IsLoadingWinActive() {
    return s_loadingWindow && s_loadingWindow->Object().IsActive();
}

void WinMgr::SetLoadingWinActive(bool active) {
    SetLoadingWindow(active, true);
}

void WinMgr::SetLoadingWinActiveGameStart(bool active) {
    PENDING("the globe behind the loading window: it takes the place of the background's content");
    SetLoadingWindow(active, true);
}

void WinMgr::RegisterLoadingBar(float totalTime) {
    // Showing comes first, since it makes the window and turns its progress bar on before the bar
    // gets its time.
    SetLoadingWinActive(true);
    if (LoadingWinController* window = loadingWin()) window->RegisterLoadingBar(totalTime);
}

void WinMgr::ShowCountdownLoadingWin(float totalTime, Action OnComplete) {
    SetLoadingWinActive(true);
    LoadingWinController* window = loadingWin();
    if (!window) return;
    window->RegisterCountdownLoadingBar(totalTime, [OnComplete = std::move(OnComplete)] {
        // Hiding comes before the callback, so a callback that shows the loading window again
        // isn't undone by this line.
        SetLoadingWinActive(false);
        if (OnComplete) OnComplete();
    });
}

void WinMgr::ShowSecondaryLoadingBar(float progress) {
    if (s_loadingWindow) s_loadingWindow->SetSecondaryProgress(progress);
}

void WinMgr::StartLoadingBarStep(std::string_view step, float estimatedTime) {
    if (!IsLoadingWinActive()) return;
    DBG::Log("[LoadingBar] {0} starts", step);
    // The check above also proves that the reference isn't empty, so it can be used directly.
    s_loadingWindow->StartLoadingStep(step, estimatedTime);
}

void WinMgr::FinishLoadingBarStep(std::string_view step) {
    if (!IsLoadingWinActive()) return;
    DBG::Log("[LoadingBar] {0} ends", step);
    s_loadingWindow->FinishLoadingStep(step);
}

void WinMgr::LoadToolTip() {
    if (IsLoadingWinActive()) s_loadingWindow->LoadToolTip();
}

void WinMgr::SetLoadingTip(std::string_view text) {
    if (s_loadingWindow) s_loadingWindow->SetTooltip(text);
}

HudWinController* WinMgr::hudWin() {
    // Made on the first call and kept until the program ends, so the result is never null and
    // callers don't own it.
    static HudWinController hud;
    PENDING("the HUD's window");
    return &hud;
}

void WinMgr::OnSoftReset() {
    RegisterLoadingBar(SOFT_RESET_ESTIMATE);
    SetLoadingWinActiveGameStart(true);
    HideAfkWin();
}

}  // namespace game
