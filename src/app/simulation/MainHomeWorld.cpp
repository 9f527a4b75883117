/*
 * Turns the server's reply into the running home city. PreparePlayerWorld checks the reply, loads
 * the player model and status, and then either stops for a running attack or creates an entity for
 * each saved record and passes them to InitializeNewWorld. OnHomeReady runs as that call's
 * completion and starts what needs a finished city, such as rails, login stats and notifications.
 * The model has to be loaded before the entities, because creating and filtering them reads it.
 * When loading cannot go on, a popup offers a restart and loading is abandoned.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/MainSplash.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainFeatureObjects.h"
#include "app/simulation/MainHome.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/PlatformSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/IOUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/display/EntityFactory.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerGameObjects.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/platform/NativeServices.h"
#include "services/platform/SocialNetworkMgr.h"
#include "services/settings/ReminderSettings.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"

// Builds the home city from the server's records.
namespace game {
namespace {

std::string HomeText(std::string_view id) {
    return MiscMessageMgr::GetWithLoc(id);
}

void StopLoading() {
    Main::StopEverything();
    Main::AbandonLoading();
}

void OfferRestart(std::string_view title, std::string_view body) {
    WinMgr::ShowConfirmPopup(
        HomeText(title), HomeText(body), [] { Main::SoftReset(); }, HomeText("action_try_again"));
}

void ReportMissingData() {
    DBG::Log("[Player] Did not get game data from server for existing user!", DBG::ERROR, DBG::Server);
    Main::OfferRestartWithoutGameData();
}

// The server holds a city for a minute beyond the usual length of a battle, in case the attacker is slow or gone.
double ExpectedAttackEnd(const PlayerStatusModel& status) {
    constexpr double OVERTIME_SECONDS =
        62;  // the minute, and the time that the battle's start took to reach the server
    // An unconfirmed attack gets only the short wait. A confirmed one gets the overtime only once
    // its usual end has passed: if it began at 1000 and the wait were 200, the answer is 1200
    // until then and 1262 from then on. A player who restarts at 1200 and is still under attack
    // thus waits 62 seconds more.
    if (!status.isActuallyUnderAttack) return status.currentAttackerTime + Main::SHORT_ATTACK_WAIT_TIME;
    const double usualEnd = status.currentAttackerTime + Main::ATTACK_WAIT_TIME;
    return Main::getUnwarpedTime() < usualEnd ? usualEnd : usualEnd + OVERTIME_SECONDS;
}

// A player under attack has to wait; the popup restarts the game by itself once the attack must be over.
void WaitForAttackEnd(const PlayerStatusModel& status) {
    const bool isCertain = status.isActuallyUnderAttack;
    const double end = ExpectedAttackEnd(status);
    // Even the longest expected wait is over, so there is nothing to count down and the player
    // gets a plain offer to try again.
    if (Main::getUnwarpedTime() > end) {
        OfferRestart("popup_battle_maybe_under_attack_title", "popup_battle_maybe_under_attack");
    } else {
        GlobalVars::isWaitingForAttackToComplete = true;
        const char* title = isCertain ? "popup_battle_under_attack_title" : "popup_battle_maybe_under_attack_title";
        const std::string body =
            HomeText(isCertain ? "popup_battle_under_attack" : "popup_battle_maybe_under_attack_timer");
        const std::string heading = HomeText(title), button = HomeText("action_try_again");
        // Captures copies, since the popup calls this long after the function has returned. The
        // end is fixed when the popup opens, and overtime is considered only after the restart.
        const auto onUpdate = [=](PopupWinController& popup) {
            const double left = end - Main::getUnwarpedTime();
            if (left <= 0) return popup.DoAndHide();
            popup.SetTexts(heading, TextFormat::Format(body, UIMarkup::GetTimeString(left)), button);
        };
        WinMgr::ShowConfirmPopupWithUpdate(
            heading, onUpdate, [] { Main::SoftReset(); }, button);
    }
    Analytics::GetEvent<DialogEvent>().GlobalMessage("being_scouted_message");
    StopLoading();
}

// A record may arrive as JSON text or already parsed; both come out as parsed values.
JsonValue ParseRecord(const JsonValue& record) {
    return record.AsText() ? Util::JsonDeserialize(*record.AsText()) : record;
}

// Earlier versions saved the citizens and troops of whoever bought a command post, and another barge and dock after
// each battle.
bool IsLeftOver(TagEnum kind, const Main::Entities& world) {
    const EntityConfig* config = EntityConfig::Get(kind);
    if (config && Main::IsMadeAnew(*config)) return true;
    // Compares with the entities made so far, so the first dock or boost in the list is kept and
    // each further one is dropped. This relies on MakeSavedEntity adding an entity to the world
    // before the next record is tested.
    return (kind == TagEnum::crown_dock || kind == TagEnum::event_boost_funky) &&
           std::ranges::any_of(world, [kind](const Main::EntityRef& entity) { return entity->entityId == kind; });
}

void MakeSavedEntity(const std::string& uniqueId, const JsonValue& saved, Main::Entities& world) {
    const JsonValue record = ParseRecord(saved);
    const TagEnum kind = Tag::GetTagFromString(record["entityId"].ToText());
    // Unwanted records are deleted on the server as well, or they would come back at the next
    // load.
    if (Main::ShouldDeleteEntityOnLoad(kind) || IsLeftOver(kind, world))
        return ServerHVMREST::DeleteGameObject(Main::player()->GetPlayerID().id, JsonValue(uniqueId).ToInt());
    // An unknown kind gives no entity and only a warning. Its record is not deleted from the
    // server here.
    EntityController* entity =
        kind != TagEnum::NULL_TAG ? EntityFactory::CreateEntityByConfig(kind, *Main::pm(), &record) : nullptr;
    if (entity)
        world.emplace_back(entity);
    else
        DBG::Log("[Player] Null object in blob detected", DBG::WARN);
}

// Days since 1970. The factor is slightly below 1 / 86400, to match the stored days.
int32_t Today() {
    // The small difference moves the change of day. At 1728000000 seconds, which is 20000 full
    // days, the product is about 19999.994 and gives 19999; the next day begins about nine minutes
    // later.
    return engine::RoundTowardZero(Main::getTime() * (12725825 * 0x1p-40));
}

// Who has declined is asked once more, some days later.
bool ShouldAskForNotifications(const PlayerModel& model, int32_t today) {
    const int32_t asked = model.GetTotalStat(TagEnum::STAT_REGISTER_FOR_LOCAL_NOTIFS);
    // Never asked means yes, and asked twice or more means no. After one request the answer
    // depends on the reminders all being off and on the delay: asked on day 20000 with a delay of
    // 7, the player can be asked again from day 20007.
    if (asked != 1) return asked < 1;
    return ReminderSettings::AreAllOff() && model.GetTotalStat(TagEnum::STAT_LOCAL_NOTIF_ASK_TIME_DAYS) +
                                                    GlobalVars::NotificationPromptFirstRescheduleDays <=
                                                today;
}

void PrepareLocalNotifications(PlayerModel& model) {
    const bool mayAsk = Main::asksForNotifications && GlobalVars::NotificationFilteringEnabled;
    // Where the question is not to be asked, registration goes ahead without it.
    if (!mayAsk || model.GetTotalStat(TagEnum::STAT_CAN_ASK_FOR_LOCAL_NOTIFS) <= 0)
        return NativeServices::RegisterLocalNotifications();
    const int32_t today = Today();
    if (!ShouldAskForNotifications(model, today)) return;
    Main::AskForNotificationPermission();
    model.SimAdd(TagEnum::STAT_REGISTER_FOR_LOCAL_NOTIFS, 1);
    // This adds to a total, so the stat is a real day only while one request has been counted.
    // ShouldAskForNotifications reads it in just that case.
    model.SimAdd(TagEnum::STAT_LOCAL_NOTIF_ASK_TIME_DAYS, today);
    Main::SavePlayerModel();
}

void PrepareRemoteNotifications() {
    // A missing entry reads as 0, so each local profile registers once. The entry is written after
    // the registration call.
    if (IOUtil::ReadValueFromLocalProfile("push_notif", "0") != "0") return;
    NativeServices::RegisterRemoteNotifications();
    IOUtil::WriteValueToLocalProfile("push_notif", "1");
}

void OnHomeReady() {
    Main::Context().initializedWorld = true;
    RailsMgr::LoadObject();
    Main::SendLoginStats();
    WinMgr::PrepareUIForInitialLogin();
    SocialNetworkMgr::SoftConnect();
    PlayerModel& model = *Main::pm();
    // Players still in the first steps get no permission questions, blessing or further
    // introductions; these wait for a later start of the city.
    if (model.GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0) {
        PrepareLocalNotifications(model);
        PrepareRemoteNotifications();
        Main::EnsureIndustrialBlessing();
        Main::DoEmissaryFtue();
        Main::DoAdvisorFtue();
        Main::DoCommandPostFtue();
    }
    Main::DoMapEditResumeCheck();
    SpecialDealMgr::refreshSpecialDealsFlag = true;
}

}  // namespace

void Main::OfferRestartWithoutGameData() {
    OfferRestart("popup_could_not_load_game_data_title", "popup_could_not_load_game_data_body");
    StopLoading();
}

void Main::PreparePlayerWorld(std::shared_ptr<const JsonValue> blobs, bool newUser) {
    MainContext& main = Context();
    if (main.needToForceUpdate) return ShowAppUpdateScreen();
    if (GlobalVars::isInRequiresAppUpdate) return;
    ChangeTileset("default");
    DBG::Log("[Player] Preparing Player World", DBG::INFO, DBG::Player);
    const JsonValue model = GetBatchedBlobObject(*blobs, PlayerBlobType::Model);
    // A missing model is normal only for a new user. For anyone else it counts as missing data, so
    // that an existing city is not replaced by a fresh one.
    if (model.IsNull() && newUser) return PrepareNewPlayer();
    // Without the list of its objects the city would be empty, and would soon be saved so.
    const JsonValue objects = GetBatchedBlobObject(*blobs, "objects");
    if (model.IsNull() || !objects.IsMap() || !main.pm->LoadData(model)) return ReportMissingData();
    main.psm = std::make_shared<PlayerStatusModel>();
    main.psm->playerId = main.player->GetPlayerID();
    main.psm->FromSerializable(GetBatchedBlobObject(*blobs, PlayerBlobType::PlayerStatusModel));
    main.player->SetPlayerStatusModel(main.psm);
    // Comes after the status was read, which holds the attack's times, and before heartbeats start
    // or any entity is made. A forced login skips the wait.
    if (GlobalVars::isUnderAttack && !main.forceLogin) return WaitForAttackEnd(*main.psm);
    StartHeartbeats();
    FTUEOnGoHome();
    AchievementMgr::LoadObject(GetBatchedBlobObject(*blobs, PlayerBlobType::Achievement));
    QuestMgr::LoadData(GetBatchedBlobObject(*blobs, PlayerBlobType::Quest));
    CampaignMgr::LoadObject(GetBatchedBlobObject(*blobs, PlayerBlobType::Campaign));
    Entities world;
    // The order of the entries matters for duplicates, as IsLeftOver keeps the first. An empty
    // list is accepted with a warning, unlike a missing one.
    for (const auto& [uniqueId, record] : objects.Entries()) MakeSavedEntity(uniqueId, record, world);
    if (world.empty()) DBG::Log("[Player] Player has 0 world objects", DBG::WARN);
    InitializeNewWorld(main.pm, std::move(world), &OnHomeReady);
    ServerHVMREST::FlushAllBatches();
}

// Each of the two emissaries belongs to one number in the reward data: with numEmissary 1 a saved
// emissary_ftue1 stays and an emissary_ftue2 goes. Without the number both go. Other kinds are
// never deleted by this test.
bool Main::ShouldDeleteEntityOnLoad(TagEnum kind) {
    if (kind != TagEnum::emissary_ftue1 && kind != TagEnum::emissary_ftue2) return false;
    const JsonValue* number = pm()->sm.GetAvailableFTUEEmissaryRewardData().Find("numEmissary");
    if (number && number->ToInt() == (kind == TagEnum::emissary_ftue1 ? 1 : 2)) return false;
    DBG::Log("[ShouldDeleteEntityOnLoad] Found broken FTUE emissary on base ({0}). Entity will be deleted.", DBG::WARN,
             DBG::Main, number ? "numEmissary does not match" : "no data");
    return true;
}

void Main::FTUEOnGoHome() {
    RailsMgr::OnPlayerWentHome();
}

}  // namespace game
