/*
 * Decides which groups of bundles may be downloaded and holds the game back while required ones
 * are missing. The permissions live in the context's downloadPermissions: GatherPermissions fills
 * that map, InitAssets passes the granted ones to BundleMgr, and ChangePermission updates both
 * later. BundleSyncTick does the recurring work: it waits behind a loading window, or closes the
 * wait, or lets replacements run. Two flags, initAssetsComplete and initLateAssetsComplete, keep
 * finished steps from being repeated on the next tick. GatherPermissions has to run before
 * InitAssets, as it tells BundleMgr nothing itself.
 */
#include <chrono>
#include <cstring>
#include <thread>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/LoadingGlobeWinController.h"
#include "app/loading/MainContent.h"
#include "app/loading/RetryPopup.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/DeviceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ServerSettings.h"
#include "content/bundles/BundleMgr.h"
#include "content/bundles/BundleReplacer.h"
#include "content/bundles/LegacyBundleCache.h"
#include "content/gameconfig/ContentFailure.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/UtilConnection.h"
#include "core/log/DBG.h"
#include "core/log/UtilSplunk.h"
#include "engine/Clock.h"
#include "liveops/offers/SalePurchase.h"
#include "liveops/offers/windows/SpecialDealWinController.h"
#include "liveops/rails/FtueContent.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/session/Player.h"
#include "ui/manager/WinMgr.h"
#include "ui/overlays/OffScreenNotifMgr.h"

// Permission to download graphics, and waiting for the downloads.
namespace game {
namespace {

void PrepareBundles(MainContext& main) {
    BundleMigrator::Migrate();
    FtueBundles::Sync();
    // The handler is in place before Initialize, so a failure during the initialization is
    // reported too.
    BundleMgr::OnFailure = &Main::OnAssetBundlesFailed;
    BundleMgr::Initialize(Main::gameConfig().bundles);
    // Passes on the permissions that were recorded before BundleMgr was initialized. The gate
    // event_loc drops out here, because IsBundleGate knows no bundles for it.
    for (const auto& [gate, isPermitted] : main.downloadPermissions) {
        LoadingGate loadingGate;
        if (isPermitted && Main::IsBundleGate(gate, loadingGate)) BundleMgr::GrantPermission(loadingGate);
    }
}

// Only a sample of the players reports this.
void ReportDownloadProgress(int32_t userId) {
    const int32_t sampling = GlobalVars::BundleProgressReportSampling;
    // A sampling below 1 turns the report off and also keeps the remainder from dividing by zero.
    // With a sampling of 100, user 4200 reports and user 4201 doesn't.
    if (sampling < 1 || userId % sampling != 0) return;
    int32_t known = 0, downloaded = 0;
    BundleMgr::GetTotals(known, downloaded);
    Util::ForceSplunkLog(TextFormat::Format("[Bundles] Download Progress: known={0} downloaded={1}", known, downloaded),
                         true, DBG::WARN);
}

// Missing install bundles bring up the window of the game's start with the globe behind it; for
// off_rails the plain loading window with its own background is enough.
void ShowWaitingFor(LoadingGate gate) {
    if (gate == LoadingGate::off_rails) {
        WinMgr::SetLoadingWinActive(true);
    } else {
        WinMgr::SetLoadingWinActiveGameStart(true);
        WinMgr::SetLoadingGlobeWinActive(true);
    }
    if (LoadingGlobeWinController* globe = WinMgr::loadinGlobeWin(Load::Never)) globe->SetInitialLoad();
}

void PermitInstall() {
    // The prompt that leads here named the sizes of both gates, so one consent covers both and the
    // player isn't asked again for off_rails.
    Main::ChangePermission(DownloadGate::install, true);
    Main::ChangePermission(DownloadGate::off_rails, true);
}

void PermitOffRails() {
    Main::ChangePermission(DownloadGate::off_rails, true);
}

void AskForRequiredBundles() {
    const int64_t offRailsSize = BundleMgr::GetDownloadSize(LoadingGate::off_rails);
    // Missing install bundles without a permission lead to one question about both gates.
    // Otherwise off_rails is asked for alone, for example when install is ready or already
    // permitted but off_rails isn't.
    if (!BundleMgr::IsReady(LoadingGate::install) && !Main::HasPermission(DownloadGate::install)) {
        Main::HardPromptForDownload({{DownloadGate::install, BundleMgr::GetDownloadSize(LoadingGate::install)},
                                     {DownloadGate::off_rails, offRailsSize}},
                                    [] { PermitInstall(); });
    } else if (!Main::HasPermission(DownloadGate::off_rails)) {
        Main::HardPromptForDownload({{DownloadGate::off_rails, offRailsSize}}, [] { PermitOffRails(); });
    }
}

// With a manual clock the game's time stops until the downloads are done, so that a run doesn't depend on how busy the
// machine is.
void AwaitPermittedBundles() {
    constexpr std::chrono::seconds PATIENCE(20);
    // Measured on the steady clock, since the game's own time stands still here. The loop blocks
    // the calling thread, and after 20 seconds the tick goes on even if a download is still
    // running.
    const auto end = std::chrono::steady_clock::now() + PATIENCE;
    while (BundleMgr::IsDownloading() && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

void WaitForBundles(MainContext& main) {
    main.inAssetBundleDownloadingBufferTime = true;
    main.assetBundleDownloadingBufferTimeLeft = GlobalVars::TIME_BEHIND_FOR_ERROR;
    GlobalVars::lastInputTime = Main::GetLocalTime();
    // Makes the first tick without a pause go through FinishWaitingForBundles, which sets the flag
    // again.
    main.initAssetsComplete = false;
    // The gates are waited for in order: the progress shown is that of install until it is ready,
    // then that of off_rails.
    const LoadingGate gate = BundleMgr::IsReady(LoadingGate::install) ? LoadingGate::off_rails : LoadingGate::install;
    ShowWaitingFor(gate);
    int32_t progress = 0, total = 0;
    BundleMgr::GetProgress(gate, progress, total);
    // Without a total there is no progress to show and the division below would be by zero. The
    // question for permission is skipped as well on such a tick.
    if (total <= 0) return;
    // The text counts the bundle being worked on, the bar those that are done. With 3 of 10 done
    // the tip says 4/10 and the bar stands at 0.3; with 10 of 10 the minimum keeps the tip from
    // saying 11/10.
    WinMgr::SetLoadingTip(TextFormat::Format("{0} ({1}/{2})",
                                             MiscMessageMgr::GetWithLoc("asset_bundle_downloader_Downloading"),
                                             std::min(progress + 1, total), total));
    WinMgr::ShowSecondaryLoadingBar(static_cast<float>(progress) / static_cast<float>(total));
    AskForRequiredBundles();
}

void FinishWaitingForBundles(MainContext& main) {
    Main::RenewPictures();
    // While the world is still being populated the loading windows have to stay, or the player
    // would see an unfinished city. Whoever finishes the populating then has to hide them.
    if (GlobalVars::isWorldFinishedPopulating) {
        WinMgr::SetLoadingWinActive(false);
        WinMgr::SetLoadingGlobeWinActive(false);
    }
    // A progress of 1 ends the secondary bar.
    WinMgr::ShowSecondaryLoadingBar(1);
    main.inAssetBundleDownloadingBufferTime = false;
    main.initAssetsComplete = true;
}

}  // namespace

// Only writes the map. The hard gates keep a permission given earlier, because the old value is
// read before it is overwritten; preload and event_loc are taken from the player's own record.
// Without a player these two are permitted only where their prompt is switched off.
void Main::GatherPermissions() {
    auto& permissions = Context().downloadPermissions;
    // A permission lasts until the game ends.
    for (const DownloadGate gate : {DownloadGate::install, DownloadGate::off_rails})
        permissions.Set(gate, HasPermission(gate) || !GlobalVars::BundlePromptHardAos);
    const Player* owner = player();
    permissions.Set(DownloadGate::preload, !GlobalVars::BundlePromptPreloadAos || (owner && owner->IsPreloadGranted()));
    permissions.Set(DownloadGate::event_loc,
                    !GlobalVars::BundlePromptEventAos || (owner && owner->IsEventLocBundlesGranted()));
}

void Main::InitAssets() {
    MainContext& main = Context();
    // A new attempt starts without the failure of the last one, even when bundles are disabled.
    GlobalVars::isInAssetBundleFailure = false;
    if (main.disableAssetBundles) return;
    PrepareBundles(main);
    ReportDownloadProgress(main.userId);
}

bool Main::HasPermission(DownloadGate gate) {
    // A gate that was never entered counts as not permitted.
    const bool* permission = Context().downloadPermissions.Find(gate);
    return permission && *permission;
}

// Translates a permission gate into the gate BundleMgr works with. On false the output is left
// untouched, so callers must test the result before they read it.
bool Main::IsBundleGate(DownloadGate gate, LoadingGate& loadingGate) {
    switch (gate) {
        case DownloadGate::install:
            loadingGate = LoadingGate::install;
            return true;
        case DownloadGate::off_rails:
            loadingGate = LoadingGate::off_rails;
            return true;
        case DownloadGate::preload:
            loadingGate = LoadingGate::preload;
            return true;
        case DownloadGate::event_loc:
            break;
    }
    return false;
}

void Main::ChangePermission(DownloadGate gate, bool permission) {
    Context().downloadPermissions.Set(gate, permission);
    // The localized event content doesn't go through BundleMgr: the choice is stored with the
    // player, if there is one, and passed to the splash managers, whether it is a yes or a no.
    if (gate == DownloadGate::event_loc) {
        if (Player* owner = player()) owner->SetEventLocBundlesPermission(permission);
        ChangeEventDownloadPermission(permission);
        return;
    }
    LoadingGate loadingGate;
    // BundleMgr hears only of grants. Withdrawing a permission changes the map but doesn't take
    // back what BundleMgr was told.
    if (permission && IsBundleGate(gate, loadingGate)) BundleMgr::GrantPermission(loadingGate);
}

void Main::ChangeEventDownloadPermission(bool permission) {
    Context().promoSplashManager.ChangePermission(permission);
    Context().eventSplashManager.ChangePermission(permission);
}

bool Main::ShouldPauseForBundleDownload() {
    const MainContext& main = Context();
    // A ready off_rails gate ends the wait by itself, without a look at install.
    if (main.disableAssetBundles || BundleMgr::IsReady(LoadingGate::off_rails)) return false;
    // Before the content after the first steps is required, a missing off_rails doesn't stop the
    // game as long as install is ready.
    return !BundleMgr::IsReady(LoadingGate::install) || main.postFTUEAssetsRequired;
}

void Main::BundleSyncTick() {
    MainContext& main = Context();
    if (main.disableAssetBundles) {
        // With bundles disabled both stages count as complete, so code that waits for the flags
        // isn't held up.
        main.initAssetsComplete = main.initLateAssetsComplete = true;
        return;
    }
    // The late part depends on off_rails alone and runs apart from the pause below. The flag
    // limits it to the first tick that finds the gate ready.
    if (!main.initLateAssetsComplete && BundleMgr::IsReady(LoadingGate::off_rails)) {
        LateAssetsInited();
        main.initLateAssetsComplete = true;
    }
    // Comes before the pause check, so downloads that finish during this wait no longer pause the
    // game on the same tick.
    if (engine::Clock::IsManual()) AwaitPermittedBundles();
    if (ShouldPauseForBundleDownload()) {
        WaitForBundles(main);
    } else if (!main.initAssetsComplete) {
        FinishWaitingForBundles(main);
    } else if (BundleReplacer::IsEnabled()) {
        BundleMgr::Replacer().TryBeginNextBundleDownloadAndReplace();
    }
    PromptSoftly();
}

void Main::LateAssetsInited() {
    WinMgr::RetryLoadingDependencies();
    // The callbacks are registered before the pending payments are processed, so a payment settled
    // in that call already finds them.
    SpecialDealWinController::RegisterSpecialDealCallbacks();
    SalePurchase::RegisterCallbacks();
    PurchaseMgr::ProcessPendingPayments();
    if (GlobalVars::isInSoftReset()) OffScreenNotifMgr::Init();
}

void Main::OnAssetBundlesFailed(const std::string& error, int32_t systemError) {
    GlobalVars::isInAssetBundleFailure = true;
    StopLogin();  // new texts would close the message below, which is the only way on
    // The check only adds a popup that offers a soft reset when there is no connection. The
    // failure below is reported whatever the answer is.
    Util::HasInternetConnection([](bool isConnected) {
        if (!isConnected)
            ShowRetryPopup("error_connection_title", "error_connection_body", std::to_string(GetUserId()),
                           [] { SoftReset(); });
    });
    constexpr ContentFailure FAILURE{.title = "error_asset_bundle_title",
                                     .diskFullBody = "error_asset_bundle_out_of_disk_space",
                                     .otherBody = "error_asset_bundle_download_failed",
                                     .otherDetail = "FAILED_TO_DOWNLOAD_ASSET_BUNDLE",
                                     .eventType = "asset_bundles_failed_to_sync",
                                     .source = "OnAssetBundlesFailed"};
    FAILURE.Report(systemError, error);
}

void Main::OnWriteTextFileFailed(int32_t systemError) {
    // A battle goes on: its saves still reach the server, and the first one at home fails, too.
    if (IsInAttackState()) return;
    constexpr ContentFailure FAILURE{.title = "asset_bundle_downloader_Error",
                                     .diskFullBody = "error_write_out_of_disk_space",
                                     .otherBody = "error_write_unknown_exception",
                                     .otherDetail = "FAILED_TO_WRITE_TO_TEXT_FILE",
                                     .eventType = "failed_to_write_file_to_disk",
                                     .source = "OnWriteTextFileFailed"};
    // This failure comes without a text of its own, so the system's description of the error
    // number serves as the detail.
    FAILURE.Report(systemError, std::strerror(systemError));
}

}  // namespace game
