/*
 * Turns a successful login into a running session. CompleteLogin stops what an earlier login left
 * running and starts FinishLogin as a task, which sets the clock, waits for the configurations if
 * they are needed, and then starts the texts and the player's load without waiting for either.
 * MainContext holds the handles of these tasks, so that StopLogin can end them when a restart
 * begins. Data about the player's country for analytics comes separately through two callbacks,
 * which store it in MainContext and then flush the queue of Omniata.
 */
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/MainStart.h"
#include "app/loading/MainContent.h"
#include "app/simulation/MainHome.h"
#include "config/settings/AnalyticsSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/WarSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/ApplicationHooks.h"
#include "core/io/JsonText.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Task.h"
#include "liveops/offers/ConditionalID.h"
#include "liveops/store/AdMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "progression/collections/CoalitionConfig.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerBattles.h"
#include "server/requests/ServerLogin.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/Omniata.h"
#include "services/analytics/events/LoadEvents.h"
#include "services/platform/DeepLinkHandler.h"
#include "services/platform/KiteHelper.h"
#include "services/platform/NativeServices.h"
#include "social/war/WorldWarMgr.h"

// The steps after a successful login, in this order: configuration, clock, texts, player, content, the player's data.
namespace game {
namespace {

// While DirectToKinesis is set, the retries wait 5, 10, 15 and 20 seconds; the fifth error in a
// row ends them.
constexpr int32_t MOST_ENRICHMENT_ERRORS = 5, ENRICHMENT_DELAY_SECONDS = 5;

// The request belongs to the tasks that StopForPause stops, so a pause also ends a retry that is
// still waiting.
void RequestEnrichment(int32_t delaySeconds) {
    Main::GetInstance()->StartTask(
        ServerHVMREST::GetAnalyticsEnrichment(&Main::AnalyticsEnrichmentCallback, delaySeconds));
}

// The platform may already know the player's country.
void StartEnrichment() {
    // The platform's answer goes to OnLoadLocatedCountry, which turns to the server after all if
    // it can't use that answer.
    if (GlobalVars::KiteForAnalytics)
        KiteHelper::LoadLocatedCountry(&Main::OnLoadLocatedCountry);
    else
        RequestEnrichment(0);
}

// The server's clock must be set before firstConnectedLoginTime, which is read back from it. A
// reply without a time leaves only the device's clock to take the moment from.
void SetServerClock(const JsonValue& reply) {
    const JsonValue* time = reply.Find("time");
    if (!time) {
        GlobalVars::firstConnectedLoginTime = static_cast<int64_t>(Main::GetUnwarpedTimeMilliseconds());
        return;
    }
    Main::serverTimeAtLogin(time->ToLong());
    const JsonValue* sinceSync = reply.Find("timeSinceLastSyncMillis");
    // The earlier time survives only if the last sync is at most AFK_TIME_MILLIS ago. SoftReset
    // sets it to 0, so the login after a restart takes a new one.
    if (!sinceSync || GlobalVars::firstConnectedLoginTime == 0 || sinceSync->ToLong() > GlobalVars::AFK_TIME_MILLIS)
        GlobalVars::firstConnectedLoginTime = Main::serverTimeAtLogin();
}

// InitLocalization gets an empty name and size 0 if the language is "en-us" or the reply names no
// file.
void StartLocalization(const JsonValue& reply, bool wasRestarting) {
    std::string file;
    int64_t size = 0;
    if (LocMgr::GetCurrentLanguage() != "en-us" && reply.Has("loc_filename")) {
        file = reply["loc_filename"].ToText();
        size = reply["loc_filesize"].ToLong();
    }
    MainContext& main = Main::Context();
    main.localization = main.initTasks->StartTask(
        Main::InitLocalization(file, wasRestarting || GlobalVars::isInAssetBundleFailure, size));
}

// The coroutine holds the shared pointer by value, because reply refers to its content and is
// still read after the wait for the configurations.
engine::Task FinishLogin(std::shared_ptr<const JsonValue> data, bool newUser) {
    MainContext& main = Main::Context();
    const JsonValue& reply = data ? *data : JsonValue::Null();
    SetServerClock(reply);
    std::optional<int32_t> newMinorVersion;
    if (const JsonValue* version = reply.Find("minor_version")) newMinorVersion = version->ToInt();
    const bool wasRestarting = newMinorVersion && MainContext::isRestarting();
    // Configurations that are already loaded stay in use if the reply brings no minor_version.
    const bool needsConfig = newMinorVersion || !main.configsHaveBeenInitOnce;
    if (needsConfig) {
        // Cleared first, so that a true value after the wait can only come from this run and not
        // from an earlier login.
        main.initConfigsComplete = false;
        co_await Main::InitConfigs(newMinorVersion);
        if (!main.initConfigsComplete) co_return;  // InitConfigs has told the player, who can start again
    }
    // ResetSoftResetBools clears this flag at a restart. If the configurations are kept,
    // InitConfigs doesn't run, and the flag has to be set here.
    main.initConfigsComplete = true;
    const bool hasServer = !main.serverAddress.empty();
    if (hasServer && GlobalVars::DirectToKinesis) StartEnrichment();
    if (const JsonValue& costs = reply["coalition_costs"]; costs.IsMap()) CoalitionConfig::GetFromServer(costs);
    AdMgr::InitIronSource(main.userId);
    if (hasServer) Main::InitLeagueRankings();
    StartLocalization(reply, wasRestarting);
    Main::InitPlayer();
    Main::GatherPermissions();
    if (needsConfig || GlobalVars::isInAssetBundleFailure) Main::InitAssets();
    Main::SetRestartPhase(RestartPhase::LoadingHome);  // before LoadPlayer, which may end this phase inside the call
    if (data) main.playerLoad = main.initTasks->StartTask(Main::LoadPlayer(main.userId, newUser, data));
    if (main.pm && main.pm->GetTotalStat(TagEnum::STAT_PUSH_NOTIFY_PROMPT) > 0)
        NativeServices::RegisterRemoteNotifications();
    LoadStepEvent::PassOpenStep("3_LoginFinished");
}

}  // namespace

// StopLogin has to come first: it stops the task whose handle is overwritten next. Otherwise an
// older reply could go on loading beside this one.
void Main::CompleteLogin(std::shared_ptr<const JsonValue> data, bool newUser) {
    StopLogin();
    Context().loginCompletion = Context().initTasks->StartTask(FinishLogin(std::move(data), newUser));
}

void Main::StopLogin() {
    MainContext& main = Context();
    // The completion is the task that starts the other two, so it is stopped before them.
    for (engine::TaskHandle* task : {&main.loginCompletion, &main.localization, &main.playerLoad}) task->Stop();
    CloseAlertsOfStart();
}

// Needs a loaded player, which OnApplicationResume checks before it calls this.
void Main::StartHeartbeats() {
    player()->StartPlayerStatusModelHeartbeat();
    if (GlobalVars::worldWarEnabled && !WorldWarMgr::IsDebugMode()) WorldWarMgr::StartWorldWarHeartbeat();
}

void Main::InitLeagueRankings() {
    ServerHVMREST::GetLeagueRankingData([](const JsonValue& data) {
        // A null answer leaves the present ratings as they are.
        if (!data.IsNull()) GameConfig::PopulateLeagueRatings(gameConfig(), data);
    });
}

// The pointer leads into MainContext, where the callbacks below replace the content, so read it at
// once instead of keeping it.
const JsonValue* Main::AnalyticsEnrichment() {
    const auto& enrichment = Context().analyticsEnrichmentDictionary;
    return enrichment ? &*enrichment : nullptr;
}

void Main::OnLoadLocatedCountry(const JsonValue& result) {
    constexpr int32_t LOCATED_COUNTRY = 32, SUCCESS = 0;
    DBG::Log("OnLoadLocatedCountry callback + {0}", Util::JsonSerialize(result));
    const std::string country = result["countryCode"].ToText();
    // A missing errorCode reads as -1 and therefore isn't taken for SUCCESS, which is 0.
    const bool isFound = result["type"].ToInt() == LOCATED_COUNTRY && result["errorCode"].ToInt(-1) == SUCCESS;
    // For the US the server is asked as well, as after a failure. The queue isn't flushed here but
    // when the server's answer has come.
    if (!isFound || RVGUtil::EqualsIgnoringCase(country, "US")) return RequestEnrichment(0);
    Context().analyticsEnrichmentDictionary = JsonValue::MakeMap({{"country_id", country}});
    Omniata::Instance().FlushPreEnrichmentQueue();
}

void Main::AnalyticsEnrichmentCallback(int32_t status, const JsonValue& data) {
    MainContext& main = Context();
    if (status == ServerStatus::OK) {
        main.analyticsErrorCount = 0;
        JsonValue map;
        std::string error;
        // The field "source" is a text that itself contains JSON. If it is missing, unreadable or
        // not a map, an empty map is stored.
        const bool isMap = ReadJson(data["source"].ToText("{}"), map, error) && map.IsMap();
        main.analyticsEnrichmentDictionary = isMap ? std::move(map) : JsonValue::MakeMap();
    } else {
        const int32_t errors = ++main.analyticsErrorCount;
        // From the first error on, AnalyticsEnrichment returns an empty map instead of null, even
        // while a retry is waiting. The queue is held back until a success or the last error: the
        // third error, for example, returns below with a delay of 15 seconds and flushes nothing.
        main.analyticsEnrichmentDictionary = JsonValue::MakeMap();
        if (GlobalVars::DirectToKinesis && errors < MOST_ENRICHMENT_ERRORS)
            return RequestEnrichment(ENRICHMENT_DELAY_SECONDS * errors);
        DBG::Log("[AnalyticsEnrichmentCallback] [{0}] {1}", DBG::ERROR, DBG::Main, errors,
                 data["error"].ToText("unknown"));
    }
    Omniata::Instance().FlushPreEnrichmentQueue();
}

void Main::SendLoginStats() {
    DeepLinkHandler::SendAnalytic();
    for (const ConditionalID condition : {ConditionalID::Login, ConditionalID::LastLogin})
        pm()->UpdateConditional(condition);
    pm()->UpdateFulfillSessionAmount();
}

void Main::SendNewPlayerStats() {
    // The whole balance counts as earned in this one event, so all three amounts are equal.
    // Without a player model they are 0.
    const int32_t crowns = pm() ? pm()->GetTotalStat(TagEnum::GEMS) : 0;
    Analytics::EarnEvent({.action = "init",
                          .category = "resource",
                          .currency = TagEnum::GEMS,
                          .free_amount = crowns,
                          .base_amount = crowns,
                          .wallet_size = crowns});
    Analytics::UserEvent("change_language");
}

}  // namespace game
