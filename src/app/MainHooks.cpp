/*
 * Connects the core, settings and server layers to the application through callbacks, so that they
 * can ask for its state or trigger its actions without calling Main themselves. InstallMainHooks
 * fills three hook tables, one per layer, and also gives the window templates their text lookup.
 * The callbacks hold no state of their own: they look up the context, the home player or the
 * configuration when they are called. So they can be installed before the login, and they follow a
 * context that is renewed later.
 */
#include "app/MainHooks.h"

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/MainStart.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/loading/MainContent.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVarsHooks.h"
#include "config/tags/Tag.h"
#include "content/bundles/BundleMgr.h"
#include "content/bundles/BundleReplacer.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/ApplicationHooks.h"
#include "core/UtilPlatform.h"
#include "engine/Math.h"
#include "engine/ui/Templates.h"
#include "liveops/events/passes/DailyLoginBonusData.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "progression/museum/MuseumExhibitionsConfig.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/Omniata.h"
#include "social/assistance/RefusedPayments.h"
#include "social/war/WarSeasonButtonConfig.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/Consumable.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilItemKeys.h"

namespace game {
namespace {

// Gives a state on every call, even before the login. The user id is then still the context's
// initial -1, and the name and nation stay unset because there is no player model to ask.
std::optional<ApplicationHooks::State> DescribeMainState() {
    const MainContext& main = Main::Context();
    ApplicationHooks::State state;
    state.mobileDebug = main.mobileDebug;
    ApplicationHooks::PlayerState player{main.userId, {}, std::nullopt};
    if (main.pm) {
        player.name = main.pm->GetPlayerName();
        player.nation = ToText(main.pm->GetNation());
    }
    state.player = player;
    state.build = ApplicationHooks::BuildState{ToText(BuildVersion::Branch), Main::GetDataVersion(false)};
    return state;
}

void InstallCoreHooks(ApplicationHooks& hooks) {
    hooks.IsMainThread = &Main::IsMainThread;
    hooks.DescribeState = DescribeMainState;
    hooks.GetInstance = [] { return static_cast<engine::Component*>(Main::GetInstance()); };
    // The component that runs the start-up tasks is separate from the Main object that GetInstance
    // gives, so tasks started on one don't belong to the other.
    hooks.GetStartupTaskRunner = [] { return Main::Context().initTasks.Get(); };
    hooks.GetTime = &Main::getTime;
    hooks.GetFixedStepCount = &Main::GetFixedUpdateCount;
    hooks.CountObjectsInSimulation = [] { return static_cast<int32_t>(Main::Context().entitiesInSimulation.size()); };
    hooks.DisablePersistence = &Main::DisablePersistence;
    hooks.QueueChanges = &Main::QueueChanges;
    hooks.OnWriteTextFileFailed = &Main::OnWriteTextFileFailed;
    hooks.SoftReset = [] { Main::SoftReset(); };
    hooks.GetPlayerAccountCode = &Main::pid;
    hooks.GetMessageText = [](std::string_view id) { return MiscMessageMgr::GetWithLoc(id); };
    // The hook takes the button text before the action, but WinMgr wants the action before the
    // button text, so the arguments change places here.
    hooks.ShowConfirmPopup = [](const std::string& title, const std::string& body, const std::string& button,
                                const ApplicationHooks::Action& onButton) {
        WinMgr::ShowConfirmPopup(title, body, onButton, button);
    };
    hooks.IsConfirmPopupOpen = [] { return WinMgr::IsActive(WindowId::confirmWin); };
    // With bundles disabled this gives null and leaves assetName untouched. Callers must cope with
    // null: the atlas loader in Main.cpp, for example, then falls back to the built-in pictures.
    hooks.FindBundle = [](std::string_view path, std::string& assetName) -> engine::AssetSource* {
        return Main::Context().disableAssetBundles ? nullptr : BundleMgr::FindBundle(path, assetName);
    };
    hooks.RecordErrorEvent = [](const std::string& error, const std::string& source, const std::string& detail) {
        Analytics::ErrorEvent(error, source, detail);
    };
    hooks.GetServerBaseUrl = &ServerHVMREST::GetBaseURL;
}

void InstallSettingsHooks(GlobalVarsHooks& hooks) {
    hooks.ReadBundleReplacement = &BundleReplacerConfig::Initialize;
    hooks.ReadWarSeasonButton = [](const BXmlNode& node) { return std::make_shared<WarSeasonButtonConfig>(node); };
    hooks.SetTCosts = &BuyoutCalculator::SetTCosts;
    hooks.SetRCosts = &BuyoutCalculator::SetRCosts;
    hooks.IsLowEndDevice = &ScalabilityMgr::IsLowEndDevice;
    hooks.ResetScreenTimeout = &Main::ResetScreenTimeout;
    hooks.IsAtPeacefulHome = &Main::IsAtPeacefulHome;
    // The first road found stands for all roads. An empty result means that there is no road,
    // which differs from a road at level 0.
    hooks.GetRoadLevel = []() -> std::optional<int32_t> {
        const auto road = TagQuery::First(TagEnum::road);
        return road ? std::optional(road->GetLevel()) : std::nullopt;
    };
    hooks.GetHomePlayer = [] { return static_cast<const PlayerModel*>(Main::pm()); };
    hooks.GetAge = [](const PlayerModel& model) { return model.GetAge(); };
    hooks.GetTotalStat = [](const PlayerModel& model, TagEnum stat) { return model.GetTotalStat(stat); };
    hooks.HideMuseumWin = [] { WinMgr::HideMuseumWin(); };
    hooks.RemoveHermitageArtifactsInBonusExhibit = [] {
        Main::pm()->sm.RemoveArtifactsInBonusExhibit(ArtifactCategory::WONDER_HERMITAGE);
    };
    // The configuration is looked up on each call, since another one may have been loaded
    // meanwhile. Without a museum part the call does nothing.
    hooks.ToggleHermitageExhibitions = [](bool enabled) {
        if (const auto& museum = Main::gameConfig().museumExhibitionsConfig)
            museum->ToggleExhibitionsWithCategory(ArtifactCategory::WONDER_HERMITAGE, enabled);
    };
}

// Returns null when there is nothing to save.
JsonValue GetHomeBlob(PlayerBlobType type) {
    PlayerModel* pm = Main::pm();
    // Until the player has been loaded, every blob type gives null, so a model that is still being
    // filled is never handed out for saving.
    if (!pm || !pm->HasBeenLoaded()) return {};
    switch (type) {
        case PlayerBlobType::Model:
            return pm->GetSaveData();
        case PlayerBlobType::Achievement:
            return AchievementMgr::GetSaveObject();
        case PlayerBlobType::Campaign:
            return CampaignMgr::GetSaveObject();
        case PlayerBlobType::Leaderboard:
            return pm->GenerateLeaderboardData();
        case PlayerBlobType::Quest:
            return QuestMgr::GetSaveData();
        // A type without a case here has no home blob and also counts as nothing to save.
        default:
            return {};
    }
}

// Turns the used speed-ups into whole minutes of event progress. Each entry's key holds an item
// name and level, and its value is the number used. Seconds are summed over all entries before the
// division, so partial minutes of different items add up: three items of 600 seconds and one of 90
// make 1890 seconds, which count as 31 minutes. The remaining 30 seconds are dropped.
void CountSpeedUpsForEvent(const JsonValue& consumables) {
    constexpr int64_t SECONDS_PER_MINUTE = 60;
    int64_t seconds = 0;
    for (const auto& [key, count] : consumables.Entries()) {
        std::string name;
        const int32_t level = Util::ParseInventoryKey(key, name);
        // The count is widened before the multiplication, so a large count times a long duration
        // doesn't overflow 32 bits. The cast below then limits the minutes to the range of
        // int32_t.
        seconds += int64_t{count.ToInt()} * Consumable{Tag::GetTagFromString(name), level}.GetAmount();
    }
    if (Main::pm())
        Main::pm()->UpdateEventProgress(TagEnum::event_speed_up_time,
                                        engine::SaturatingCast<int32_t>(seconds / SECONDS_PER_MINUTE), false);
}

// Maps each pass id to the time of its next claim in milliseconds, rounded down, or to -1 when no
// claims remain. Without a home player the result is null rather than an empty map, so the two
// cases can be told apart.
JsonValue GetTreasurePasses() {
    if (!Main::pm()) return {};
    JsonValue times = JsonValue::MakeMap();
    for (const auto& [id, pass] : Main::pm()->sm.GetDailyLoginBonuses())
        times.Set(id,
                  pass->HasClaimsRemaining()
                      ? std::chrono::floor<std::chrono::milliseconds>(pass->nextClaimTime).time_since_epoch().count()
                      : -1);
    return times;
}

void InstallPlayerHooks(ServerHooks& hooks) {
    hooks.GetHomeBlob = GetHomeBlob;
    hooks.GetPlayerBoosts = [] { return Main::pm() ? int64_t{Main::pm()->GetPlayerBoosts()} : 0; };
    // Mail that arrives while there is no player object is ignored.
    hooks.UpdatePlayerMailInventory = [](const JsonValue& mail) {
        if (Main::player()) Main::player()->UpdatePlayerMailInventory(mail);
    };
    // Only raises a flag in the context; no troops are retrained inside this call.
    hooks.InstantRetrainAll = [] { Main::Context().instantRetrainPending = true; };
    hooks.OnSpeedUpUsed = CountSpeedUpsForEvent;
    hooks.GetTreasurePasses = GetTreasurePasses;
    hooks.OnPaymentRefused = &RefusedPayments::GiveBack;
    hooks.LoadStrongholdTroopSpells = [](const JsonValue& tray) {
        if (Main::pm()) Main::pm()->sm.LoadStrongholdTroopSpells(tray);
    };
}

void InstallServerHooks(ServerHooks& hooks) {
    InstallPlayerHooks(hooks);
    hooks.GetLanguage = &LocMgr::GetCurrentLanguage;
    hooks.GetDeviceGuid = [] { return Omniata::Instance().UserCode(); };
    hooks.IsMobileDevice = &Util::IsMobileDevice;
    hooks.ShowServerMaintenanceScreen = &Main::ShowServerMaintenanceScreen;
    // Friendly battles count as real here, beside the real multiplayer attacks.
    hooks.IsBattleForReal = [] { return Main::IsInRealMultiplayerPlayerAttack() || Main::IsInFriendlyBattle(); };
    // The key comes as text, while BattleMgr takes a number after the reply. A key that can't be
    // read as a number becomes -1.
    hooks.OnDefenderEntityUpdated = [](const std::string& key, const JsonValue& reply) {
        BattleMgr::OnDefenderEntityUpdated(reply, JsonValue(key).ToInt(-1));
    };
    // This hook and the next receive a message id, not a text, and look the text up before showing
    // it.
    hooks.ShowBanner = [](const std::string& id) { GlobalMessage::Add(MiscMessageMgr::GetWithLoc(id)); };
    hooks.SetLoadingTooltip = [](const std::string& id) { WinMgr::SetLoadingTip(MiscMessageMgr::GetWithLoc(id)); };
}

}  // namespace

// Driver::Awake calls this before StartInit, so that start-up code finds the hooks in place. Keep
// new hooks independent of a login or a loaded configuration at this point; look such things up
// inside the callback.
void InstallMainHooks() {
    engine::Templates::SetTextLookup([](std::string_view id) { return MiscMessageMgr::GetWithLoc(id); });
    InstallServerHooks(ServerLayer());
    InstallCoreHooks(Application());
    InstallSettingsHooks(SettingsHooks());
}

}  // namespace game
