/*
 * Stops the running game and leads it to a new login, to the update screen or to the maintenance
 * alert. The login methods set the user and then choose one of two ways: ForceReload stops the
 * tasks and marks a login as due at once, while SoftReset checks the connection and waits for
 * saves first. StopForPause is the common core of stopping, and StopEverything adds the timed
 * callbacks to it. The version check downloads on a thread of its own and comes back to the main
 * thread with the result.
 */
#include <thread>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "content/bundles/KRBTransferUtility.h"
#include "content/gameconfig/BuildVersion.h"
#include "core/ApplicationHooks.h"
#include "core/UtilPlatform.h"
#include "core/flow/MainThreadQueue.h"
#include "core/flow/UtilWaits.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "engine/App.h"
#include "engine/Device.h"
#include "engine/NativeAlert.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/Analytics.h"
#include "services/platform/NativeServices.h"

// Stopping the game and logging in again.
namespace game {
namespace {

// An id that has no text gives the fallback, so an alert can be shown even if the texts haven't
// loaded.
std::string TextOr(std::string_view id, const char* missing) {
    std::string text = Application().GetMessageText(id);
    return text.empty() ? missing : text;
}

// AbandonLoading comes first, because a restart that still counts as running would make
// BeginSoftReset return without doing anything.
void RestartAfterMaintenance() {
    Main::AbandonLoading();
    Main::SoftReset();
}

void OpenDefaultProfile() {
    IOUtil::CreateOrLoadLocalProfile("default");
    Main::Context().loadDevStartingMap = false;
    // ForceReload reads -1 as "no known user" and then opens no profile of its own.
    Main::Context().userId = -1;
}

void ComparePublishedVersion(const Response& answer, const Main::Action& OnComplete) {
    if (!answer.IsOk()) return DBG::Log("Failed to load major version from s3 \n" + answer.Exception);
    DBG::Log("Loaded major version from s3");
    // An answer that isn't a number counts as 0, so it doesn't demand an update. With own version
    // 12, a published 12 goes on and a published 13 leads to the update screen.
    const int32_t own = BuildVersion::VersionMajor, published = Util::ParseInt(answer.Data, 0);
    DBG::Log("Local version = {0} S3 version = {1}", DBG::INFO, DBG::System, own, published);
    if (own >= published) return OnComplete();
    Application().RecordErrorEvent("client_outdated", "InitVersioningSystem", std::to_string(own));
    Main::ShowAppUpdateScreen();
}

}  // namespace

void Main::ForgetOffers() {
    // There may be no player model yet. A soft reset calls this twice, at its start and in
    // SoftResetHelper, with the wait for the saves in between.
    if (pm()) pm()->ClearEventAndProgress();
    GlobalVars::AgeUpDealHash = "0";
    GlobalVars::ResetPopupHashes();
    GlobalVars::HasOpenedMultipopDrawer = false;
    PromoWinController::isPurchasingAUD = false;
}

// A pause keeps the timed callbacks, since the game may go on afterwards. Here they must go too,
// or they would fire into the next session.
void Main::StopEverything() {
    StopForPause();
    Util::StopTimedCallbacks();
}

void Main::StopForPause() {
    Context().gemModifier = 0;
    engine::Device::SetKeepScreenOn(false);
    if (GetInstance()) GetInstance()->StopAllTasks();
    // One of the stopped tasks would have turned the camera's damping on again.
    if (std::exchange(Context().isCameraPaused, false)) GameInputArbitrator::EnableCameraDampening();
}

void Main::ShowAppUpdateScreen(std::string_view extraTitle) {
    StopEverything();
    // CloseAlertsOfStart clears this flag again at the next restart.
    GlobalVars::isInRequiresAppUpdate = true;
    DBG::Log("Force app update");
    const auto& text = Application().GetMessageText;
    NativeServices::ShowNativeLinkDialog(
        text("app_update_title") + std::string(extraTitle), text("app_update_body"), text("app_update_action"),
        TextFormat::Format(text("url_app_ios_asia"), ServerHVMREST::GetBaseURL()), true);
}

// Away from the peaceful home the update is only noted, so that a battle, for example, isn't cut
// off.
void Main::SetNeedsUpdate() {
    if (IsAtPeacefulHome())
        ShowAppUpdateScreen();
    else
        Context().needToForceUpdate = true;
}

void Main::ShowServerMaintenanceScreen(const std::string& message) {
    // Several failed requests can report the same maintenance, but only the first shows an alert.
    // The flag stays set until CloseAlertsOfStart clears it.
    if (std::exchange(Context().isMaintenanceViewDisplayed, true)) return;
    const std::string body =
        message.empty() ? TextOr("error_maintenance_body", "Server maintenance underway, please try again later.")
                        : message;
    // Registered with CloseAtRestart, so that a restart from elsewhere takes the alert away too.
    CloseAtRestart(engine::NativeAlert::Show(TextOr("error_maintenance_title", "Server Maintenance"), body,
                                             {TextOr("action_try_again", "Try Again")},
                                             [](engine::NativeAlert::Answer answer) {
                                                 // Both answers restart the game, so closing the
                                                 // alert doesn't lead back into the old session.
                                                 if (answer == engine::NativeAlert::Answer::Canceled)
                                                     ServerMaintenanceButtonCancel();
                                                 else
                                                     ServerMaintenanceButtonClicked({});
                                             }));
}

void Main::ServerMaintenanceButtonClicked(const std::string&) {
    RestartAfterMaintenance();
}

void Main::ServerMaintenanceButtonCancel() {
    RestartAfterMaintenance();
}

void Main::CloseApplication() {
    // Does nothing on other devices.
    if (Util::IsReallyMobileDevice()) engine::App::Quit();
}

void Main::ForceQuitApplication() {
    CloseApplication();
}

void Main::ForceReload() {
    MainContext& main = Context();
    // After a debug interruption nothing is saved, stopped or reset; only the user's profile is
    // opened. The exchange clears the flag, so the next call takes the full way.
    if (std::exchange(main.hasBeenDebugInterrupted, false)) {
        if (main.userId != -1) IOUtil::CreateOrLoadLocalProfile(std::to_string(main.userId));
    } else {
        // Must come before ResetSoftResetBools, which clears inPersistenceError. After such an
        // error nothing more is saved.
        if (!GlobalVars::inPersistenceError) SaveBeforeLeaving();
        StopEverything();
        // From this phase SetRestartPhase refuses to go back to None, so a failure meanwhile can't
        // cancel the login.
        SetRestartPhase(RestartPhase::LoginDue);
        QuestMgr::StartUpdates();
        RailsMgr::Reset();
        SpecialDealMgr::ResetDeal();
        ResetSoftResetBools();
    }
    ForgetOffers();
}

void Main::LoginAndKeepWorld() {
    // Set before ForceReload, so that the login it brings about already finds the flag.
    Context().isInLoginKeep = true;
    OpenDefaultProfile();
    ForceReload();
}

void Main::LoginAsNewPlayer(bool) {
    OpenDefaultProfile();
    ForceReload();
}

void Main::LoginByID(int32_t id, bool notFromTerminal) {
    if (!Util::HasDeveloperTools() && !notFromTerminal) return;  // the terminal is for developers
    MainContext& main = Context();
    // Set before either way is taken, because the login that follows is for this user.
    main.userId = id;
    AdMgr::InitPlayer(id);
    main.loadDevStartingMap = false;
    // The terminal reloads at once. Other callers report the assigned id and take the soft reset
    // with its check of the connection.
    if (!notFromTerminal) return ForceReload();
    Analytics::UidAssignedEvent();
    SoftReset();
}

void Main::InitVersioningSystem(Action OnComplete) {
    // Off mobile devices no version is compared, and OnComplete runs before this method returns.
    if (!Util::IsMobileDevice()) return OnComplete();
    DBG::Log("Attempting load major version from s3");
    const std::string path = std::string("configs/") + ToText(BuildVersion::Branch) + "/buildVersion.txt";
    // Path and callback are captured by value, because the method returns while the detached
    // thread is still working.
    std::thread([path, OnComplete] {  // the transfer blocks
        const Response answer = KRBTransferUtility::Download(path);
        // The comparison may open the update screen or continue the start, so it is handed to the
        // main thread.
        MainThreadQueue::Enqueue([answer, OnComplete] { ComparePublishedVersion(answer, OnComplete); });
    })
        .detach();
}

}  // namespace game
