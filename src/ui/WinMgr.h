/*
 * Gathers the operations on windows as static functions, so that callers need no instance. Those
 * of the loading window, the HUD's accessor and OnSoftReset are defined in a source file, while
 * many others have their whole body here and do nothing or give a fixed answer. Where a caller
 * waits for the player's consent, as with the yes/no popup and the terms of service, the body
 * gives it at once so that the caller's sequence can go on.
 */
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/Pending.h"

namespace engine {
class SceneObject;
}

namespace game {

class DownloadBundleWinController;
class EntityController;
class HudWinController;
class LoadingWinController;
class SettingsWinController;

// Opens and closes the game's windows.
struct WinMgr {
    using Action = std::function<void()>;
    PENDING("the window manager, apart from the loading window");

    static void SetUIRoot(engine::SceneObject&) {}
    static void Init() {}
    static void Reset() {}
    static void DestroyAll() {}
    static void OnSoftReset();
    static void CloseUIs(bool, bool) {}
    static void CancelPendingWindows() {}

    // --- the loading window (WinMgrLoading.cpp)
    static LoadingWinController* loadingWin();  // made on first use
    // Doesn't make the window: one that was never made counts as inactive.
    static bool IsLoadingWinActive();
    static void SetLoadingWinActive(bool active);           // with its background's content
    static void SetLoadingWinActiveGameStart(bool active);  // without
    static void RegisterLoadingBar(float totalTime);        // shows it
    // The window is hidden before OnComplete runs, and an empty OnComplete is allowed.
    static void ShowCountdownLoadingWin(float totalTime, Action OnComplete);
    // Has no effect before the window has been made; it doesn't make it.
    static void ShowSecondaryLoadingBar(float progress);
    // Only while the window shows.
    static void StartLoadingBarStep(std::string_view step, float estimatedTime);
    static void FinishLoadingBarStep(std::string_view step);
    static void LoadToolTip();
    static void SetLoadingTip(std::string_view text);
    static bool IsLoadingGlobeWinActive() { return false; }
    static void SetLoadingGlobeWinActive(bool) {}
    static void ShowPlayerIdWhileLoading(std::string_view) {}

    // --- the HUD
    static HudWinController* hudWin();
    static void PrepareHud() {}
    static void ShowSavingAnimation() {}
    static void HideSavingAnimation() {}

    // --- popups and other windows
    static void ShowConfirmPopup(const std::string&, const std::string&, Action, const std::string&, Action = {}) {}
    static void ShowOkCancelPopup(const std::string&, const std::string&, Action, Action) {}
    // OnYes runs before this returns, so a caller must have its state ready beforehand. It also
    // has to be callable, as calling an empty std::function throws.
    static void ShowYesNoPopup(const std::string&, const std::string&, const Action& OnYes, Action) { OnYes(); }
    // Title, body, the labels of the check box and both buttons, and what these do. It stays until it is hidden.
    static void ShowOkCancelTogglePopup(const std::string&, const std::string&, const std::string&, const std::string&,
                                        const std::string&, bool, const std::function<void(bool isChecked)>& OnYes,
                                        std::function<void(bool isChecked)>) {
        // The box is reported as checked, whatever initial state the caller passed.
        OnYes(true);
    }
    static void HideOkCancelTogglePopup() {}
    static bool IsSettingsWinActive() { return false; }
    // Null here, so callers have to test the result.
    static SettingsWinController* settingsWin() { return nullptr; }
    static bool IsDownloadBundleWinActive() { return false; }
    static DownloadBundleWinController* ShowDownloadBundleWin() { return nullptr; }
    static DownloadBundleWinController* DownloadBundleWin() { return nullptr; }
    static void HideDownloadBundleWin() {}
    static void RetryLoadingDependencies() {}
    static void ShowAFKPopup(const std::string&, std::function<void(const std::string& typed)>) {}
    static void HideAchieveGoalsWin() {}
    static bool IsAFKWinActive() { return false; }
    static void HideAfkWin() {}
    // Acceptance arrives inside this call, not in a later frame.
    static void ShowTOSWin(const Action& OnAccept) { OnAccept(); }
    static void HideMarketWinIfLoaded() {}
    static void HideChatWinIfOpen() {}
    static void ShowTrainTroopSpellsAction(EntityController&) {}
    static void ShowAllianceLawWin() {}
};

}  // namespace game
