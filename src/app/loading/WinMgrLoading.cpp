/*
 * Shows and hides the loading window, the globe and the small loading signs, and passes progress
 * and tips on to them. Showing loads a window if needed, while hiding looks only for one that is
 * already loaded, so a call to hide creates nothing. The loading window is shared by several
 * modes: SetLoadingWinActive restores its background and bar, and SetLoadingWinActiveGameStart
 * chooses the background by whether the globe is loaded.
 */
#include "app/loading/WinMgrLoading.h"

#include "app/loading/LoadingGlobeWinController.h"
#include "app/loading/LoadingWinController.h"
#include "engine/SceneObject.h"
#include "engine/ui/Label.h"
#include "liveops/quests/windows/AchieveGoalsWinController.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/devtools/UtilDiagnostics.h"
#include "ui/manager/WinMgrState.h"

namespace game {
namespace WinMgr {
namespace {

void ActivateWindow(WindowId id, bool active) {
    engine::SceneObject* window = GetWindow(id, active ? Load::IfNeeded : Load::Never);
    if (window) window->SetActive(active);
}

}  // namespace

bool IsLoadingWinActive() {
    return IsActive(WindowId::loadingWin);
}

void SetLoadingWinActive(bool active) {
    LoadingWinController* window = loadingWin(active ? Load::IfNeeded : Load::Never);
    if (!window) return;
    // Set even when the window is being hidden, so a background switched off for the game's start
    // is back for the next use.
    window->ShowBackgroundContent(true);
    window->ShowProgBar(true);
    window->Object().SetActive(active);
    if (AchieveGoalsWinController* goals = achieveGoalsWin(Load::Never)) goals->questWin().UpdateUI();
}

// The globe shows behind this window. The window uses its own background only if the globe isn't loaded.
void SetLoadingWinActiveGameStart(bool active) {
    LoadingWinController* window = loadingWin(active ? Load::IfNeeded : Load::Never);
    if (!window) return;
    window->Object().SetActive(active);
    // Asked at the time of the call: a globe that loads later doesn't change the background until
    // this method runs again.
    window->ShowBackgroundContent(!IsLoaded(WindowId::loadinGlobeWin));
}

void RegisterLoadingBar(float totalEstimatedTime) {
    LoadingWinController* window = loadingWin();
    if (!window) return;
    SetActiveAnimated(&window->Object(), true);
    window->RegisterLoadingBar(totalEstimatedTime);
}

void ShowCountdownLoadingWin(float totalEstimatedTime, Action onComplete) {
    LoadingWinController* window = loadingWin();
    if (!window) return;
    SetActiveAnimated(&window->Object(), true);
    // The action is moved into the callback, as it runs after this method has returned. It may be
    // empty, and then the window just hides.
    window->RegisterCountdownLoadingBar(totalEstimatedTime, [onComplete = std::move(onComplete)] {
        SetLoadingWinActive(false);
        if (onComplete) onComplete();
    });
}

void ShowSecondaryLoadingBar(float progress) {
    if (LoadingWinController* window = loadingWin()) window->SetSecondaryProgress(progress);
}

void StartLoadingBarStep(std::string_view step, float estimatedTime) {
    // Steps are neither shown nor timed while the window is hidden, and the window isn't loaded
    // for them.
    if (!IsLoadingWinActive()) return;
    loadingWin()->StartLoadingStep(step, estimatedTime);
    Util::StopWatchLog(step, Util::STOP_WATCH_START);
}

void FinishLoadingBarStep(std::string_view step) {
    if (!IsLoadingWinActive()) return;
    loadingWin()->FinishLoadingStep(step);
    Util::StopWatchLog(step, Util::STOP_WATCH_END);
}

void LoadToolTip() {
    if (IsLoadingWinActive()) loadingWin()->LoadToolTip();
}

// A tip alone doesn't load the window; without one the text is dropped.
void SetLoadingTip(std::string_view text) {
    if (LoadingWinController* window = loadingWin(Load::Never)) window->SetTooltip(text);
}

DownloadBundleWinController* ShowDownloadBundleWin() {
    // The input is told before the window is shown, and so also when showing it fails and null is
    // returned.
    GameInputArbitrator::OnOpenWindow();
    return Show(WindowId::DownloadBundleWin) ? DownloadBundleWin() : nullptr;
}

bool IsLoadingGlobeWinActive() {
    return IsActive(WindowId::loadinGlobeWin);
}

void SetLoadingGlobeWinActive(bool active) {
    if (auto* globe = loadinGlobeWin(active ? Load::IfNeeded : Load::Never)) globe->SetWindowActive(active);
}

void ShowPlayerIdWhileLoading(std::string_view playerId) {
    LoadingGlobeWinController* globe = loadinGlobeWin(Load::Never);
    if (!globe) return;
    globe->versionLabel->SetText(playerId);
    // Only the beginning is tested, so a text that goes on after "-1" is hidden as well, while
    // "1234" is shown.
    globe->versionLabel->Object().SetActive(!playerId.starts_with("-1"));  // nobody has logged in yet
}

void ShowSavingAnimation() {
    ActivateWindow(WindowId::loadingSnakeWin, true);
}

void HideSavingAnimation() {
    ActivateWindow(WindowId::loadingSnakeWin, false);
}

void ShowVideoLoading() {
    ActivateWindow(WindowId::loadingVideoWin, true);
}

void HideVideoLoading() {
    ActivateWindow(WindowId::loadingVideoWin, false);
}

bool IsVideoLoadingActive() {
    return IsActive(WindowId::loadingVideoWin);
}

}  // namespace WinMgr

void WinLoader::IsLoading(bool isLoading) {
    // A repeated state does nothing. As a new loader starts with false, a first call with false
    // leaves the indicator as the window made it.
    if (m_isLoading == isLoading) return;
    m_isLoading = isLoading;
    // The state is kept even without an indicator, so IsLoading() stays right for a window that
    // has none.
    if (m_loadSnake) m_loadSnake->SetActive(isLoading);
}

}  // namespace game
