/*
 * Carries a login from the platform to the game server and acts on the reply. SingleLogin makes a
 * token and logs in at the platform, SendLogin then asks the game server, and SingleLoginCallback
 * chooses the next step by the status. A success applies the reply's switches and goes on to
 * CompleteLogin, for some players only after the terms window. Other statuses lead to a popup, an
 * alert or the update screen, or straight back to SingleLogin. The attempts share the MainContext:
 * its user id, token and retry count carry over from one to the next.
 */
#include <algorithm>
#include <filesystem>
#include <numeric>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/loading/RetryPopup.h"
#include "app/loading/WinMgrLoading.h"
#include "app/simulation/MainHome.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/LoggingSettings.h"
#include "config/settings/PlatformSettings.h"
#include "content/bundles/BundleMgr.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/gameconfig/DataVersion.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/ApplicationHooks.h"
#include "core/UtilPlatform.h"
#include "core/io/IOUtil.h"
#include "core/io/SaveDataUtil.h"
#include "core/log/DBG.h"
#include "core/log/UtilSplunk.h"
#include "core/text/TextFormat.h"
#include "engine/App.h"
#include "engine/NativeAlert.h"
#include "liveops/store/AdMgr.h"
#include "server/ServerHVMREST.h"
#include "server/ServerTypes.h"
#include "server/requests/ServerLogin.h"
#include "services/analytics/Omniata.h"
#include "services/analytics/events/LoadEvents.h"
#include "services/platform/Kite.h"
#include "services/platform/KiteHelper.h"
#include "services/platform/SocialNetworkMgr.h"
#include "services/platform/windows/WinMgrPlatform.h"
#include "ui/manager/WinMgrOpenings.h"

// Logs in: first at the publisher's platform, then at the game server, whose reply decides what follows.
namespace game {
namespace {

using Reply = std::shared_ptr<const JsonValue>;

constexpr const char* DISK_FULL = "error_saving_fails";

std::string LoginText(std::string_view id) {
    return Application().GetMessageText(id);
}

void RecordLoginError(const char* type) {
    Application().RecordErrorEvent(type, "SingleLoginCallback", std::to_string(BuildVersion::VersionMajor));
}

// Gives the data version to report to the server. It is 1 when no config file is cached or when a
// new download has been forced.
int32_t CachedMinorVersion() {
    const bool isCached = std::filesystem::exists(IOUtil::GetLocalFilePathString("xmlConfig.bxml", "Configs"));
    // The flag is cleared as it is read, so a forced download counts for a single call.
    if (!std::exchange(GlobalVars::ForceNextConfigDownload, false)) return isCached ? DataVersion::VersionMinor() : 1;
    Main::SetRestartPhase(RestartPhase::LoggingIn);
    return 1;
}

// Runs after the platform's login has succeeded. The user id and token are read from the context
// only now, so they are those of the present attempt.
void SendLogin(int32_t minorVersion) {
    const MainContext& main = Main::Context();
    ServerHVMREST::SingleLogin({.playerId = main.userId,
                                .uniqueDeviceId = main.uniqueDeviceId,
                                .majorVersion = BuildVersion::VersionMajor,
                                .minorVersion = minorVersion,
                                .s3Bucket = main.configBucket,
                                .assetPool = BuildVersion::AssetBundlesBranch,
                                .platform = "Editor",
                                .compression = ToText(BundleMgr::GetDeviceVariant().Compression),
                                .quality = ToText(BundleMgr::GetDeviceVariant().Quality),
                                .assetHash = "",
                                .language = LocMgr::GetCurrentLanguage(),
                                .locVersion = LocMgr::GetLocVersion(),
                                .analyticsKey = Omniata::Key,
                                .overrideConfig = BuildVersion::OverrideConfig,
                                .token = main.token,
                                .auth_info = KiteHelper::User().ZelSN,
                                .platformToken = Kite::Token()},
                               &Main::SingleLoginCallback);
}

// Repeats the login at once until the limit is reached. With a limit of 3, the first three such
// replies each start a new attempt, and the fourth clears the count and shows the update screen.
// The count lives in the context because every attempt ends in a new callback.
void TryLoginOnceMore() {
    int32_t& retries = Main::Context().honkingGooseRetryCount;
    if (retries < GlobalVars::HonkingGooseMaxRetry) {
        ++retries;
        return Main::SingleLogin();
    }
    retries = 0;
    RecordLoginError("honking_goose");
    Main::ShowAppUpdateScreen(" 49");
}

// No other code reports this failure: without the popup the loading screen would stay forever.
void OfferLoginRetry(const char* reason = "error_connection_body") {
    ShowRetryPopup("error_connection_title", reason, Main::pid(), [] { Main::SingleLogin(); });
}

void Tell(const char* title, const char* body) {
    engine::NativeAlert::Show(LoginText(title), LoginText(body), {LoginText("popup_ok")});
}

// Takes over the player id that the server has found and logs in again with it. A reply without an
// id can't be used and ends in the retry popup.
void AdoptRecoveredPlayer(const JsonValue* reply) {
    const JsonValue* id = reply ? reply->Find("userId") : nullptr;
    if (!id) return OfferLoginRetry();
    // An id was found, so the reply can't be null here.
    if ((*reply)["existing_associated"].ToBool()) Tell("existing_account_title", "link_existing_associated");
    // Must be set before the new login, which sends the id from the context.
    const int32_t userId = Main::Context().userId = id->ToInt();
    // Saved under the server's name, so the id is kept beyond this session.
    IOUtil::SaveLastProfileId(ServerHVMREST::GetServerName(), Main::GetShaderMaxValue(), userId);
    AdMgr::InitPlayer(userId);
    Main::SingleLogin();
}

// Asks the player before a new city replaces the remembered one.
void AskToFoundNewCity() {
    Main::CloseAtRestart(
        engine::NativeAlert::Show(LoginText("error_city_missing_title"),
                                  TextFormat::Format(LoginText("error_city_missing_body"), Main::GetUserId()),
                                  {LoginText("error_city_missing_quit"), LoginText("error_city_missing_new")},
                                  [](engine::NativeAlert::Answer answer) {
                                      // Anything but the second button quits, so the remembered id
                                      // is given up only by a clear choice.
                                      if (answer != engine::NativeAlert::Answer::Second) return engine::App::Quit();
                                      // The next login sends -1 instead of the remembered id, and
                                      // TakeLoginSwitches then stores the id that the server
                                      // returns.
                                      Main::Context().userId = -1;
                                      Main::SingleLogin();
                                  }));
}

void RefuseSecondDevice() {
    // The button restarts the whole game instead of repeating only the login.
    ShowRetryPopup("error_two_devices_title", "error_two_devices_body", Main::pid(), [] { Main::SoftReset(); });
    GlobalVars::inPersistenceError = true;
    Util::ForceSplunkLog("Another device logged into this account", false, DBG::SEVERE);
}

void ShowRegionLockout() {
    Main::CloseAtRestart(engine::NativeAlert::Show(
        LoginText("region_lockout_title"), LoginText("region_lockout"), {LoginText("popup_ok")},
        [](engine::NativeAlert::Answer) {
            // Whether the account gets bound or not, the game restarts and so logs in afresh.
            KiteHelper::bindAccount([] { Main::SoftReset(); },
                                    [](const std::string&, const std::string&) { Main::SoftReset(); });
        }));
    Main::SetRestartPhase(RestartPhase::None);
}

// Applies what a successful reply says besides the city itself. Values looked up with Find keep
// their present setting when the reply doesn't name them.
void TakeLoginSwitches(const JsonValue& reply) {
    MainContext& main = Main::Context();
    // Only raised here: a reply without a pending attack doesn't clear the flag.
    if (reply["pendingattack"].ToBool()) GlobalVars::isUnderAttack = true;
    SocialNetworkMgr::hasOtherCity = reply["other_city"].ToBool();
    // At most one of these notices appears, and a city restored from a copy comes before outdated
    // saves.
    if (reply["restored_from_copy"].ToBool())
        Tell("city_restored_title", "city_restored_body");
    else if (reply["saves_outdated"].ToBool())
        Tell("saves_outdated_title",
             reply["saves_overtaken"].ToBool() ? "saves_overtaken_body" : "saves_outdated_body");
    if (const JsonValue* reports = reply.Find("splunk_report")) {
        GlobalVars::WriteToSplunk = reports->ToBool();
        DBG::Log("Splunk report key found and set to [{0}]", GlobalVars::WriteToSplunk);
    }
    if (const JsonValue* log = reply.Find("battle_diag")) GlobalVars::EnableReplayDebug = log->ToBool();
    // Comes after the server's switch, so a weak device keeps the replay diagnosis off whatever
    // the reply says.
    if (ScalabilityMgr::IsLowEndDevice()) GlobalVars::EnableReplayDebug = false;
    if (const JsonValue* id = reply.Find("userId")) {
        // The server's id replaces the one that was sent, which matters most for a new city, where
        // that was -1.
        main.userId = id->ToInt();
        if (reply.Find("recovered_from_device_id")) AdMgr::InitPlayer(main.userId);
    }
    GlobalVars::SyncSystemSwitches(reply, true);
}

void RefuseOutdatedGame() {
    RecordLoginError("client_outdated");
    Main::ShowAppUpdateScreen();
}

// Compares the content version in the saved player model with the one this build knows. If the
// build has 5, a city with 6 is refused, while 5 or less is accepted.
bool IsCityOfNewerGame(const JsonValue& reply) {
    const JsonValue model = Main::GetBatchedBlobObject(reply["blobs"], PlayerBlobType::Model);
    return model["contentVersion"].ToInt() > SaveDataUtil::CONTENT_VERSION;
}

void OnLoggedIn(const Reply& reply) {
    DBG::Log("[PrivateSingleLoginCallback] SINGLE LOGIN OK");
    // Tested before the switches are taken, so a refused city leaves the settings and the user id
    // untouched.
    if (reply && IsCityOfNewerGame(*reply)) return RefuseOutdatedGame();
    if (reply)
        TakeLoginSwitches(*reply);
    else if (!Main::Context().serverAddress.empty())  // a trial without a server has no reply
        DBG::Log("[PrivateSingleLoginCallback] SINGLE LOGIN OK, but data was null. This probably won't end well.",
                 DBG::WARN);
    // Follows the switches, because they may just have changed the user id that is shown.
    WinMgr::ShowPlayerIdWhileLoading(Main::pid());
    const bool newUser = reply && (*reply)["new_user"].ToBool();
    // New players see the terms if the prompt is enabled, and the debug switch shows them to
    // everybody. The login then completes only from the window's callback, whose copy of the reply
    // keeps the data alive until then.
    if ((newUser && GlobalVars::EnableTOSPrompt) || GlobalVars::EnableForceDebugTOS)
        WinMgr::ShowTOSWin([reply, newUser] { Main::CompleteLogin(reply, newUser); });
    else
        Main::CompleteLogin(reply, newUser);
}

}  // namespace

// Starts one attempt, and is also the way back in for the retries. The token joins the device id
// and the time in milliseconds, such as abc_1700000000000, so attempts at different times have
// different tokens. It is set before the platform is asked, since SendLogin reads it from the
// context.
void Main::SingleLogin() {
    MainContext& main = Context();
    WinMgr::StartLoadingBarStep("login", LOADING_ESTIMATE_LOGIN_TIME);
    main.token = main.uniqueDeviceId + "_" + std::to_string(static_cast<int64_t>(GetUnwarpedTimeMilliseconds()));
    // Read once here and handed on, because reading it uses up the forced download.
    const int32_t minorVersion = CachedMinorVersion();
    KiteHelper::singleLogin([minorVersion] { SendLogin(minorVersion); },
                            [](const std::string& status, const std::string& message) {
                                DBG::Log("Kite Error : {0}({1})", DBG::WARN, DBG::Main, message, status);
                                // A full disk gets its own text; the other platform errors share
                                // the one about the connection.
                                if (status == ToText(ZelErrorCode::SERVER_DISK_FULL)) return OfferLoginRetry(DISK_FULL);
                                OfferLoginRetry();
                            });
}

void Main::SingleLoginCallback(int32_t status, Reply reply) {
    // Returning this early keeps a late reply from moving the loading bar or opening a window
    // during the restart.
    if (GlobalVars::restartPhase == RestartPhase::Leaving) return;  // the restart logs in once more
    WinMgr::FinishLoadingBarStep("login");
    LoadStepEvent::PassOpenStep("2_LoginReceived");
    // Must come before the count is cleared below. In the other order the limit would never be
    // reached, and the login could repeat without end.
    if (status == ServerStatus::LOGIN_AGAIN) return TryLoginOnceMore();
    Context().honkingGooseRetryCount = 0;
    // A case that returns has its own window or next step. What breaks out of the switch ends in
    // the retry popup.
    switch (status) {
        case ServerStatus::OK:
            return OnLoggedIn(reply);
        case ServerStatus::CLIENT_OUTDATED:
            return RefuseOutdatedGame();
        case ServerStatus::PLAYER_RESTORED:
            return AdoptRecoveredPlayer(reply.get());
        case ServerStatus::UNKNOWN_PLAYER:
            return AskToFoundNewCity();
        case ServerStatus::STORAGE_FAILURE:
            return OfferLoginRetry(DISK_FULL);
        case ServerStatus::OTHER_DEVICE:
            return RefuseSecondDevice();
        case ServerStatus::REGION_LOCKED:
            return ShowRegionLockout();
        case ServerStatus::SERVER_EXCEPTION:
            RecordLoginError("server_exception");
            break;
        default:
            // No retry popup appears over the maintenance view, or when ReportsLoginStatus says
            // that the status is dealt with. Any other unknown status falls through to the popup.
            if (Context().isMaintenanceViewDisplayed || ServerHVMREST::ReportsLoginStatus(status)) return;
    }
    OfferLoginRetry();
}

std::string Main::GetDeviceId() {
    return Context().uniqueDeviceId;
}

// The id shown to the player: the platform's code if there is one, otherwise the user id as text.
std::string Main::pid() {
    const std::string& code = KiteHelper::User().ZelkCode;
    return code.empty() ? std::to_string(GetUserId()) : code;
}

// Adds up the characters of the device id: ab1 gives 97 + 98 + 49 = 244. Outside a ship build it
// is 0. The sum goes along when a recovered id is saved, so another way of counting would change
// what is passed there.
int32_t Main::GetShaderMaxValue() {
    if (!Util::IsShipBuild()) return 0;
    const std::string& id = Context().uniqueDeviceId;  // ASCII: as UTF-16 its bytes add up to the same
    return std::accumulate(id.begin(), id.end(), 0);
}

// With a major version of 12 and a minor one of 345 this gives 12.345, or just 345 when only the
// minor one is wanted.
std::string Main::GetDataVersion(bool minorVersionOnly) {
    const std::string minor = std::to_string(DataVersion::VersionMinor());
    return minorVersionOnly ? minor : std::to_string(BuildVersion::VersionMajor) + "." + minor;
}

int32_t Main::GetUserId() {
    return Context().userId;
}

}  // namespace game
