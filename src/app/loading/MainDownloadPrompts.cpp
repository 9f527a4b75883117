/*
 * Collects what is to be downloaded, shows its size and turns the answer into permissions.
 * HardPromptForDownload merges requests into one list in the context, and its popup runs their
 * callbacks or leads to a restart. PromptSoftly offers at most one download per call, chosen
 * through the ShouldPrompt methods, and notes in the context that it asked; the OnConfirm methods
 * then grant the permission and close the window.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/DownloadBundleWinController.h"
#include "app/loading/MainContent.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/GlobalVars.h"
#include "content/bundles/BundleMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "liveops/rails/RailsMgr.h"
#include "player/session/Player.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/popups/WinMgrPopups.h"

// Asks the player for downloads: for those that play can't do without by a popup, for the others by a window that can
// be put away.
namespace game {
namespace {

std::string SoftPromptTitle(int64_t bytes) {
    return MiscMessageMgr::GetWithLoc("additional_download_soft_body", Main::GetMegabytesText(bytes));
}

// Whether a gate was added, or has another size now.
bool AddPromptingGates(Main::GateSizes& known, const Main::GateSizes& gates) {
    // With 10 known for gate A, a request of 12 for A and 5 for B makes the list A 12, B 5 and
    // returns true; the same request again returns false.
    bool hasChanged = false;
    for (const auto& [gate, size] : gates) {
        const auto found = std::ranges::find(known, gate, &Main::GateSizes::value_type::first);
        if (found == known.end())
            known.emplace_back(gate, size);
        else if (found->second != size)
            found->second = size;
        else
            continue;
        hasChanged = true;
    }
    return hasChanged;
}

void ConfirmHardPrompt() {
    // Works on a copy, since a callback that calls HardPromptForDownload may change the list
    // during the loop.
    const auto callbacks = Main::Context().promptingCallbacks;
    for (const auto& callback : callbacks) callback();
}

// isLaterRequired must equal postFTUEAssetsRequired: off-rails is asked with false and preload
// with true, so the two are never due together.
bool MayShowDownloadWin(DownloadGate gate, LoadingGate loadingGate, bool isLaterRequired, bool havePrompted) {
    return !Main::HasPermission(gate) && Main::Context().postFTUEAssetsRequired == isLaterRequired && !havePrompted &&
           !BundleMgr::IsReady(loadingGate) && !WinMgr::IsDownloadBundleWinActive();
}

void ShowSoftPrompt(LoadingGate loadingGate, DownloadGate gate, void (*OnConfirm)()) {
    if (DownloadBundleWinController* window = WinMgr::ShowDownloadBundleWin())
        window->Setup(
            SoftPromptTitle(BundleMgr::GetDownloadSize(loadingGate)), OnConfirm, [] { Main::OnDenySoftPrompt(); },
            gate);
}

void ShowEventPrompt(const MainContext& main) {
    if (DownloadBundleWinController* window = WinMgr::ShowDownloadBundleWin())
        window->SetupWithCheckbox(
            SoftPromptTitle(main.eventSplashManager.GetDownloadSize() + main.promoSplashManager.GetDownloadSize()),
            MiscMessageMgr::GetWithLoc("additional_download_soft_check"), &Main::OnConfirmEvent,
            [](bool isChecked) { Main::OnDenySoftPrompt(isChecked); }, DownloadGate::event_loc);
}

}  // namespace

std::string Main::GetMegabytesText(int64_t bytes) {
    // A megabyte is 1,000,000 bytes here, not 1,048,576: 2,500,000 bytes give 2.5.
    return NumericFormatter::ToDelimitedString(static_cast<float>(bytes) / 1'000'000, 1);
}

void Main::RememberEventPermission(bool permission) {
    if (Player* player = Main::player()) player->SetEventLocBundlesPermission(permission);
}

void Main::HardPromptForDownload(const GateSizes& gates, engine::Callback<> OnConfirm) {
    MainContext& main = Context();
    // While the blackout is up the request is dropped together with its callback, not kept for
    // later.
    if (main.blackout && main.blackout->IsActiveSelf()) return;
    // Once promptingGates is set, later requests join it: after 10 MB for one gate, 5 MB for
    // another make the popup show 15 MB. A callback already in the list isn't added again, and a
    // request that changes nothing in the gates shows no new popup.
    if (main.promptingGates) {
        auto& callbacks = main.promptingCallbacks;
        if (std::ranges::find(callbacks, OnConfirm) == callbacks.end()) callbacks.push_back(std::move(OnConfirm));
        if (!AddPromptingGates(*main.promptingGates, gates)) return;
    } else {
        main.promptingGates = gates;
        main.promptingCallbacks = {std::move(OnConfirm)};
    }
    int64_t total = 0;
    for (const auto& [gate, size] : *main.promptingGates) total += size;
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("additional_download_title"),
                           MiscMessageMgr::GetWithLoc("additional_download_body", GetMegabytesText(total)),
                           &ConfirmHardPrompt, [] { OnDenyHardPrompt(); });
}

void Main::OnDenyHardPrompt() {
    // Both actions given to the popup restart the game, as play can't go on without these
    // downloads.
    const auto restart = [] { SoftReset(); };
    WinMgr::ShowConfirmPopup({}, MiscMessageMgr::GetWithLoc("additional_download_denied"), restart,
                             MiscMessageMgr::GetWithLoc("additional_download_denied_button"), restart);
}

bool Main::ShouldPromptForOffRails() {
    return MayShowDownloadWin(DownloadGate::off_rails, LoadingGate::off_rails, false,
                              Context().havePromptedForOffRails);
}

bool Main::ShouldPromptForPreload() {
    return MayShowDownloadWin(DownloadGate::preload, LoadingGate::preload, true, Context().havePromptedForPreload);
}

bool Main::ShouldPromptForEvent() {
    const MainContext& main = Context();
    // Splashes that aren't initialized don't count as missing. One kind that is initialized but
    // not ready is enough to ask.
    const auto isMissing = [](const SplashManager& splashes) {
        return splashes.IsInitialized() && !splashes.IsReady();
    };
    if (HasPermission(DownloadGate::event_loc) || main.havePromptedForEvent) return false;
    if (!isMissing(main.promoSplashManager) && !isMissing(main.eventSplashManager)) return false;
    // A window already open for the event doesn't stand in the way; one for another gate does.
    return !WinMgr::IsDownloadBundleWinActive() || WinMgr::DownloadBundleWin()->DownloadGate == DownloadGate::event_loc;
}

void Main::PromptSoftly() {
    MainContext& main = Context();
    if (!GlobalVars::isWorldFinishedPopulating || State() != GamePlayState::Home) return;
    const bool onRails = RailsMgr::IsEnabled();
    // On rails only the off-rails download may be offered, and only at the rails in the white
    // list. Otherwise off-rails goes before the event and the event before preload.
    const bool onQuietRails = std::ranges::count(RailsMgr::SoftPromptWhiteList, RailsMgr::RailId()) > 0;
    if ((!onRails || onQuietRails) && ShouldPromptForOffRails()) {
        ShowSoftPrompt(LoadingGate::off_rails, DownloadGate::off_rails, &OnConfirmOffRails);
        main.havePromptedForOffRails = true;
    } else if (!onRails && ShouldPromptForEvent()) {
        ShowEventPrompt(main);
        main.havePromptedForEvent = true;
    } else if (!onRails && ShouldPromptForPreload()) {
        ShowSoftPrompt(LoadingGate::preload, DownloadGate::preload, &OnConfirmPreload);
        main.havePromptedForPreload = true;
    }
}

void Main::OnConfirmPreload() {
    ChangePermission(DownloadGate::preload, true);
    if (Player* player = Main::player()) player->SetPreloadPermission(true);
    WinMgr::HideDownloadBundleWin();
}

void Main::OnConfirmOffRails() {
    ChangePermission(DownloadGate::off_rails, true);
    WinMgr::HideDownloadBundleWin();
}

void Main::OnConfirmEvent(bool isChecked) {
    ChangePermission(DownloadGate::event_loc, true);
    // The permission holds now whatever the box says; the box decides what is stored with the
    // player.
    RememberEventPermission(isChecked);
    WinMgr::HideDownloadBundleWin();
}

void Main::OnDenySoftPrompt() {
    // No permission changes here. The havePrompted flags set in PromptSoftly keep the same window
    // from coming straight back.
    WinMgr::HideDownloadBundleWin();
}

void Main::OnDenySoftPrompt(bool isChecked) {
    RememberEventPermission(isChecked);
    WinMgr::HideDownloadBundleWin();
}

}  // namespace game
