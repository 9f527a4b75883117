/*
 * Applies one sync reply from the server to the home player's model, step by step, and tells the
 * player about changes in popups and messages. PlayerSyncCallback is the entry and calls one
 * helper for each part of the reply. Many helpers do nothing unless the player is at peaceful
 * home, and some also wait until the model has been loaded. The server model is loaded near the
 * end, and a clock that is too far off resets the game as the very last step.
 */
#include <cmath>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/GlobalVars.h"
#include "config/TagQuery.h"
#include "content/MiscMessageMgr.h"
#include "core/DBG.h"
#include "core/LocalData.h"
#include "core/NumericFormatter.h"
#include "core/TextFormat.h"
#include "core/UtilJson.h"
#include "engine/Math.h"
#include "engine/ui/Markup.h"
#include "player/Player.h"
#include "player/PlayerModel.h"
#include "player/PlayerStatusModel.h"
#include "progression/QuestMgr.h"
#include "social/LeagueMgr.h"
#include "social/WorldWarMgr.h"
#include "ui/GlobalMessage.h"
#include "ui/WinMgrPopups.h"
#include "world/EntityController.h"

// What a reply of the server changes, in the order in which it is applied. A missing entry leaves things as they are.
namespace game {

namespace {

// Passed into the texts as it is, while an alliance's name is escaped first, so that only our own
// markup takes effect.
constexpr std::string_view CROWN_ICON = "[crown]";

void ShowSyncPopup(const char* title, const std::string& message) {
    WinMgr::ShowConfirmPopup(MiscMessageMgr::GetWithLoc(title), message, {}, MiscMessageMgr::GetWithLoc("popup_ok"));
}

template <class... Args>
std::string SyncText(const char* id, const Args&... args) {
    return TextFormat::Format(MiscMessageMgr::GetWithLoc(id), args...);
}

// Joined, left or thrown out since the last reply.
void ApplyAllianceChange(PlayerModel& pm, int32_t allianceId) {
    // The model's own clan id is the memory of the last known state, so the same id in the next
    // reply announces nothing.
    if (allianceId == pm.GetClanId2()) return;
    if (allianceId == -1) {
        ShowSyncPopup("alliance_kicked_title", MiscMessageMgr::GetWithLoc("alliance_kicked"));
        pm.OnAllianceLeft();
        return;
    }
    // ApplyAlliance has loaded the new alliance before this, so the name is normally there.
    // Without shared data the name is empty and the crest 0.
    const Clan2* alliance = pm.Alliance();
    const std::string name = alliance ? alliance->clanName : std::string();
    pm.SetClanId2(allianceId);
    pm.SetAllianceNameAndCrest(name, alliance ? alliance->crest : 0);
    ShowSyncPopup(
        "alliance_kicked_title",
        SyncText(GlobalVars::createdAlliance ? "alliance_created" : "alliance_joined", engine::EscapeMarkup(name)));
    QuestMgr::AddLifetimeStat(TagEnum::alliances_joined, 1);
    // Cleared only after the text was chosen, so the next alliance joined is not announced as
    // created.
    GlobalVars::createdAlliance = 0;
    WorldWarMgr::ServerLoadData();
}

void ApplyAlliance(PlayerModel& pm, const JsonValue& data, bool isFirstSync) {
    // Away from home nothing is touched, the clan id included, so the next reply at home still
    // finds the difference.
    if (!Main::IsAtPeacefulHome()) return;
    // An absent id reads as -1, which ApplyAllianceChange takes as being in no alliance.
    const int32_t allianceId = data["allianceId"].ToInt(-1);
    if (data.Has("allianceId")) {
        pm.LoadAlliance(data, allianceId, isFirstSync);
        if (const Clan2* alliance = pm.Alliance(); alliance && Main::IsLoggedIn())
            pm.SetAllianceNameAndCrest(alliance->clanName, alliance->crest);
    }
    // Must follow LoadAlliance, because the popup takes the alliance's name from the loaded data.
    if (Main::IsLoggedIn()) ApplyAllianceChange(pm, allianceId);
}

void ApplyLeague(PlayerModel& pm, const JsonValue& data) {
    if (!Main::IsAtPeacefulHome() || !pm.HasBeenLoaded() || GlobalVars::LeagueDebug) return;
    if (data["leagueSeasonEnd"].IsNumber())
        LeagueMgr::leagueResetTime = engine::RoundTowardZero<int64_t>(data["leagueSeasonEnd"].ToDouble());
    // Unless all three fields are there, the ids stay at -1, which leads to ResetLeague for a
    // player who had a league.
    int32_t id = -1, division = -1, season = -1;
    if (data.Has("leagueId") && data.Has("leagueDivision") && data.Has("leagueSeason")) {
        id = data["leagueId"].ToInt(-1);
        division = data["leagueDivision"].ToInt(-1);
        season = data["leagueSeason"].ToInt(-1);
        LeagueMgr::SetCurrentSeason(season);
    }
    // Only the league and the division are compared. Going from league 3, division 2 to league 3,
    // division 1 joins anew, while a new season alone just updates the current season above.
    if (id == pm.GetLeague().id && division == pm.GetLeague().division) return;
    if (id < 0)
        LeagueMgr::ResetLeague();
    else
        LeagueMgr::JoinLeague(id, division, season, false);
}

// The record's body is a text within a text.
void ApplyAttackRecord(PlayerModel& pm, const JsonValue& record) {
    PENDING("attack history: the record's own class");
    const JsonValue metadata = Util::JsonDeserialize(record["metadata"].ToText());
    // The attack comes either packed as text, which needs a second parse, or as a plain value;
    // both end up in the same form.
    const std::string* packed = metadata["ahd"].AsText();
    const JsonValue attack = packed ? Util::JsonDeserialize(*packed) : metadata["ahd"];
    // Only attacks on this player outside world wars count as defenses.
    if (attack["attackeeId"].ToInt(-1) != pm.id() || attack["isWorldWar"].ToBool()) return;
    pm.IncrementUnseenDefenseHistories();
    Main::SavePlayerModel();
    // An attack without a star is a defense won: 0 stars count, 1 star does not.
    if (attack["stars"].ToInt() < 1) QuestMgr::AddLifetimeStat(TagEnum::win_multiplayer_defense, 1);
}

void ApplyBattles(PlayerModel& pm, const JsonValue& data) {
    if (!Main::IsAtPeacefulHome() || !pm.HasBeenLoaded()) return;
    for (const JsonValue& record : data["attacks"].Items()) ApplyAttackRecord(pm, record);
    // The present value serves as the default, so a reply without the field keeps it.
    pm.starBonusResetTime = data["victoryStarInfoResetTime"].ToDouble(pm.starBonusResetTime);
    pm.starProgress = data["victoryStarInfoStarProgress"].ToInt(pm.starProgress);
}

// The command post's loot is the server's: its stats come as a whole saved entity.
void ApplyCommandPost(const JsonValue& data) {
    if (!GlobalVars::worldWarEnabled || !data["command_post"].IsText()) return;
    const JsonValue entity = Util::JsonDeserialize(*data["command_post"].AsText());
    const JsonValue* stats = nullptr;
    for (const JsonValue& component : entity["components"].Items())
        if (component["componentType"] == JsonValue("EntityController")) stats = component["data"].Find("statsHelper");
    if (!stats || !stats->IsMap()) {
        DBG::Log("[Player] Unable to deserialized command post in player sync : no stats", DBG::ERROR, DBG::Player);
        return;
    }
    PENDING("battles: away from home the loot waits for the return");
    if (!Main::IsAtPeacefulHome() || !TagQuery::simulation) return;
    if (const auto post = TagQuery::simulation->GetOneByEntityId(TagEnum::command_post)) {
        post->LoadStatsHelper(*stats);
        Main::UpdateEntity(*post);
    }
}

void ApplyMerchantLogins(PlayerModel& pm, const JsonValue& data) {
    // Without a merchant in the simulation, the login count and the reset time stay as they are.
    if (!TagQuery::simulation || !TagQuery::simulation->GetOneByEntityId(TagEnum::traveling_merchant)) return;
    pm.travelingMerchantNumLogins = data["travelingMerchantNumLogins"].ToInt(pm.travelingMerchantNumLogins);
    if (!data["travelingMerchantLoginResetTime"].IsNumber()) return;
    pm.travelingMerchantLoginResetTime = data["travelingMerchantLoginResetTime"].ToDouble();
    // The server's reset time has passed, so the count starts over with a new period. If it was
    // 1000, the time is 1200 and the period is 500, the next reset is at 1700.
    if (pm.travelingMerchantLoginResetTime >= Main::getUnwarpedTime()) return;
    pm.travelingMerchantNumLogins = 0;
    pm.travelingMerchantLoginResetTime = Main::getUnwarpedTime() + GlobalVars::TravelingMerchantLoginReset;
}

void ApplyMailbox(Player& player, const JsonValue& data) {
    const JsonValue& mailbox = data["mailbox"];
    if (!data.Has("mailbox")) return;
    if (!mailbox.IsMap()) {
        DBG::Log("[PlayerSyncCallback] Couldn't convert [{0}] to dictionary.", DBG::WARN, DBG::Player,
                 mailbox.ToText(mailbox.KindName()));
        return;
    }
    // This is only logged; the mail is handed on in either case.
    if (!mailbox["mail"].IsList() && !mailbox["deletedMail"].IsList())
        DBG::Log("[PlayerSyncCallback] Mailbox had neither mail nor deletedMail.", DBG::INFO, DBG::Player);
    player.AddPlayerMail(mailbox["mail"], mailbox["deletedMail"]);
}

void ApplyGift(PlayerModel& pm, const JsonValue& gift) {
    const std::string item = gift["item"].ToText();
    const int32_t quantity = gift["quantity"].ToInt();
    if (item != "CROWNS") {
        PENDING("special deals: gifts of them, by their titles");
        return;
    }
    // Gifted crowns are booked under their own tag and saved at once, before the popup. A negative
    // quantity is booked as well but not announced.
    pm.SimAdd(TagEnum::GIFTED_GEMS, quantity);
    Main::SavePlayerModel();
    if (quantity >= 0)
        ShowSyncPopup("popup_gift_received_title",
                      SyncText("popup_gift_received", NumericFormatter::ToDelimitedString(quantity), CROWN_ICON));
}

// Bought elsewhere: crowns first, points for valued customers third.
void ApplyPurchases(const JsonValue& purchases) {
    if (purchases.Count() == 0 || !purchases.IsList()) return;
    const int32_t crowns = purchases[0].ToInt(), points = purchases[2].ToInt();
    DBG::Log("[Player] PURCHASES RETURNED! crowns = {0}", DBG::INFO, DBG::Player, crowns);
    if (crowns > 0)
        GlobalMessage::Add(
            SyncText("purchasedresource_purchased", NumericFormatter::ToDelimitedString(crowns), CROWN_ICON));
    if (points > 0)
        GlobalMessage::Add(SyncText("popup_gift_received", NumericFormatter::ToDelimitedString(points),
                                    MiscMessageMgr::GetWithLoc("resource_text_vip_points")));
}

void ApplyPossessions(PlayerModel& pm, const JsonValue& data) {
    const JsonValue& crowns = data["crownsAndStarter"];
    if (crowns.IsMap()) pm.SetServerStats(crowns["serverCrowns"].ToInt(), crowns["serverDeals"]);
    // Gifts change and save the model, so they wait until it has been loaded. The server's crowns
    // above do not wait.
    if (pm.HasBeenLoaded())
        for (const JsonValue& entry : data["gifts"].Items()) ApplyGift(pm, entry["gift"]);
    ApplyPurchases(data["purchases"]);
}

bool HasClockDrifted(const JsonValue& data) {
    const JsonValue& time = data["time"];
    // The limit is in seconds and the times are in milliseconds: a limit of 60 allows a difference
    // of 60,000, whether the clock is ahead or behind. A reply without a time never counts as
    // drift.
    return time.IsNumber() && std::abs(Main::GetUnwarpedTimeMilliseconds() - time.ToDouble()) >
                                  double{GlobalVars::TIME_BEHIND_FOR_ERROR} * 1000;
}

}  // namespace

void Player::PlayerSyncCallback(const JsonValue& data, bool isFirstSync) {
    // Listeners get the raw reply before anything is applied, even when there is no home model.
    if (eventPlaySync) eventPlaySync(data);
    DBG::Log("[Player] Player Sync", DBG::INFO, DBG::Server);
    if (!isFirstSync) GlobalVars::SyncSystemSwitches(data, false);
    PENDING("social networks: accounts that are linked, and the one that a network leads back to");
    PlayerModel* pm = Main::pm();
    if (!pm) return;

    PlayerStatusModel* status = GetPlayerStatusModel();
    // The rating is left alone during an attack on a real person; otherwise a missing entry keeps
    // the old one.
    if (status && !Main::IsAttackingRealPerson()) status->rating = data["rating"].ToDouble(status->rating);
    pm->sm.SyncAvailableFTUEEmissaryRewards(data);
    PENDING("alliances: their daily report and invitation");
    ApplyAlliance(*pm, data, isFirstSync);
    ApplyLeague(*pm, data);
    ApplyBattles(*pm, data);
    ApplyCommandPost(data);
    ApplyMerchantLogins(*pm, data);
    ApplyMailbox(*this, data);
    // The presence of the entry is enough; its value is not looked at.
    if (!data["forceUpdate"].IsNull()) Main::SetNeedsUpdate();
    ApplyPossessions(*pm, data);
    pm->sm.VideoTipPlayerSync(data);
    PENDING("live events, passes, promotions, sales, the traveling merchant, rewards and system messages in replies");
    if (Main::IsAtPeacefulHome()) pm->sm.LoadServerModelData(data, true);

    // A pending attack only sets the flag, and nothing here clears it. Without one, the forced
    // login is dropped.
    if (data["pendingattack"].ToBool())
        GlobalVars::isUnderAttack = true;
    else
        Main::Context().forceLogin = false;
    // Comes before the possible reset, so a queued save is written first.
    if (const auto& localData = Main::Context().localData) localData->SaveIfQueued();
    // Kept last, so the reply has been applied in full when the reset begins.
    if (HasClockDrifted(data)) Main::SoftReset();
}

}  // namespace game
