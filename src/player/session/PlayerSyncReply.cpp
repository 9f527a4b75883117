#include <fmt/ranges.h>

#include <cmath>
#include <ctime>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/saving/MainSaving.h"
#include "app/saving/SyncedChanges.h"
#include "app/simulation/MainFeatureObjects.h"
#include "battle/replay/AttackHistoryData.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/LocalData.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "engine/Math.h"
#include "engine/ui/Markup.h"
#include "liveops/events/EventSync.h"
#include "liveops/events/passes/TreasurePasses.h"
#include "liveops/merchant/TravelingMerchantVisit.h"
#include "liveops/offers/OfferSync.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/VideoRewardConfig.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/LeagueEvents.h"
#include "services/platform/SocialNetworkMgr.h"
#include "social/alliance/AllianceModel.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/assistance/RefusedPayments.h"
#include "social/leagues/LeagueMgr.h"
#include "social/leagues/Recruits.h"
#include "social/war/WarLootDelivery.h"
#include "social/war/WorldWarMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/visitors/SupplyDropEventConfig.h"

// Applies a sync reply, key by key in a fixed order. A missing key changes nothing.
namespace game {

namespace {

void ShowSyncPopup(const char* title, const std::string& message) {
    Util::GenericPopup(MiscMessageMgr::GetWithLoc(title), message);
}

template <class... Args>
std::string SyncText(const char* id, const Args&... args) {
    return TextFormat::Format(MiscMessageMgr::GetWithLoc(id), args...);
}

// An account elsewhere that is linked to another city leads back to that one. The game goes there by a login of its
// own, which the server checks.
void ApplyExistingNetworks(const PlayerModel& pm, const JsonValue& networks) {
    if (!Main::IsAtPeacefulHome() || !GlobalVars::isWorldFinishedPopulating || GlobalVars::isResetting ||
        GlobalVars::isWakingUp)
        return;
    for (const auto& [name, account] : networks.Entries()) {
        const auto network = ParseSocialNetwork(name);
        const int32_t id = account["existing_network_id"].ToInt();
        if (network && SocialNetworkExtensions::IsUsedForRecovery(*network) && id > 0 && id != pm.id())
            return Main::LoginByID(id, true);
    }
}

void ApplyConnectedNetworks(const PlayerModel& pm, const JsonValue& networks) {
    if (!Main::IsAtPeacefulHome() || !pm.HasBeenLoaded() || !GlobalVars::FacebookEnabled) return;
    const JsonValue& connected = networks[ToText(SocialNetwork::FACEBOOK)];
    if (connected.IsNull()) return;
    SocialNetworkMgr::SetRegistered(SocialNetwork::FACEBOOK, connected.ToBool());
    if (!connected.ToBool()) SocialNetworkMgr::SetPreference(SocialNetwork::FACEBOOK, false);
}

// Joined, left or thrown out since the last reply.
void ApplyAllianceChange(PlayerModel& pm, int32_t allianceId) {
    if (!Main::IsAtPeacefulHome() || !Main::IsLoggedIn() || allianceId == pm.GetClanId2()) return;
    if (allianceId == -1) {
        ShowSyncPopup("alliance_kicked_title", MiscMessageMgr::GetWithLoc("alliance_kicked"));
        pm.OnAllianceLeft();
        return;
    }
    const Clan2* alliance = pm.Alliance();
    const std::string name = alliance ? alliance->clanName : std::string();
    pm.SetClanId2(allianceId);
    pm.SetAllianceNameAndCrest(name, alliance ? alliance->crest : 0);
    ShowSyncPopup(
        "alliance_kicked_title",
        SyncText(GlobalVars::createdAlliance ? "alliance_created" : "alliance_joined", engine::EscapeMarkup(name)));
    QuestMgr::AddLifetimeStat(TagEnum::alliances_joined, 1);
    WinMgr::RefreshAllianceWin(allianceId);
    GlobalVars::createdAlliance = 0;
    if (!WorldWarMgr::IsDebugMode()) WorldWarMgr::ServerLoadData();
}

void ApplyAlliance(PlayerModel& pm, const JsonValue& data, bool isFirstSync) {
    if (!Main::IsAtPeacefulHome() || !data.Has("allianceId")) return;
    pm.LoadAlliance(data, data["allianceId"].ToInt(-1), isFirstSync);
    if (const Clan2* alliance = pm.Alliance(); alliance && Main::IsLoggedIn())
        pm.SetAllianceNameAndCrest(alliance->clanName, alliance->crest);
}

void ApplyLeague(PlayerModel& pm, const JsonValue& data) {
    if (!Main::IsAtPeacefulHome() || !pm.HasBeenLoaded() || GlobalVars::LeagueDebug) return;
    if (data["leagueSeasonEnd"].IsNumber())
        LeagueMgr::leagueResetTime = engine::RoundTowardZero<int64_t>(data["leagueSeasonEnd"].ToDouble());
    int32_t id = -1, division = -1, season = -1;
    if (data.Has("leagueId") && data.Has("leagueDivision") && data.Has("leagueSeason")) {
        id = data["leagueId"].ToInt(-1);
        division = data["leagueDivision"].ToInt(-1);
        season = data["leagueSeason"].ToInt(-1);
        LeagueMgr::SetCurrentSeason(season);
    }
    const LeagueObj& league = pm.GetLeague();
    if (id != league.id || division != league.division || (id >= 0 && season != league.season)) {
        if (id < 0)
            LeagueMgr::ResetLeague();
        else
            LeagueMgr::JoinLeague(id, division, season, false);
    }
    Analytics::GetEvent<LeagueEvent>().Update();
}

// Only the player's own defences count.
void ApplyAttackRecord(PlayerModel& pm, const JsonValue& record) {
    const auto attack = AttackHistoryData::FromServer(record);
    if (!attack) return;
    if (!attack->seen) DBG::Log(Util::CreateReplayLog(*attack), DBG::WARN, DBG::Player);
    if (attack->attackee.id != pm.id()) return;
    if (!attack->isWorldWar) {
        pm.IncrementUnseenDefenseHistories();
        Main::SavePlayerModel();
    }
    if (attack->starsWon < 1) QuestMgr::AddLifetimeStat(TagEnum::win_multiplayer_defense, 1);
}

void ApplyBattles(PlayerModel& pm, const JsonValue& data) {
    if (!Main::IsAtPeacefulHome() || !pm.HasBeenLoaded()) return;
    for (const JsonValue& record : data["attacks"].Items()) ApplyAttackRecord(pm, record);
    pm.SetStarBonusResetTime(data["victoryStarInfoResetTime"].ToDouble(pm.GetStarBonusResetTime()));
    pm.SetStarBonusProgress(data["victoryStarInfoStarProgress"].ToInt(pm.GetStarBonusProgress()));
}

// From a server that keeps the command post's loot itself: its stats come as a whole saved entity.
void ApplyCommandPost(PlayerModel& pm, const JsonValue& data) {
    if (!GlobalVars::worldWarEnabled || !data["command_post"].IsText()) return;
    const JsonValue entity = Util::JsonDeserialize(*data["command_post"].AsText());
    const JsonValue* stats = nullptr;
    for (const JsonValue& component : entity["components"].Items())
        if (component["componentType"] == JsonValue("EntityController")) stats = component["data"].Find("statsHelper");
    if (!stats || !stats->IsMap()) {
        DBG::Log("[Player] Unable to deserialized command post in player sync : no stats", DBG::ERROR, DBG::Player);
        return;
    }
    pm.StoreCommandPostLoot(*stats);
    pm.TryLoadCommandPostLoot();
}

void ApplyMerchantLogins(PlayerModel& pm, const JsonValue& data) {
    if (!TagQuery::FirstOfKind(TagEnum::traveling_merchant)) return;
    pm.travelingMerchantNumLogins = data["travelingMerchantNumLogins"].ToInt(pm.travelingMerchantNumLogins);
    if (!data["travelingMerchantLoginResetTime"].IsNumber()) return;
    pm.travelingMerchantLoginResetTime = data["travelingMerchantLoginResetTime"].ToDouble();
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
    if (!mailbox["mail"].IsList() && !mailbox["deletedMail"].IsList())
        DBG::Log("[PlayerSyncCallback] Mailbox had neither mail nor deletedMail.", DBG::INFO, DBG::Player);
    player.AddPlayerMail(mailbox["mail"], mailbox["deletedMail"]);
}

std::string NameOfCrownGift(PlayerModel& pm, int32_t quantity) {
    Analytics::GiftEvent(TagEnum::GEMS, quantity, pm.GetTotalStat(TagEnum::GEMS));
    pm.SimAdd(TagEnum::GIFTED_GEMS, quantity);
    Main::SavePlayerModel();
    return std::string(UIMarkup::gemsIcon);
}

// `deals` has one number for each deal; 0 means that it wasn't given.
std::vector<std::string> NamesOfGivenDeals(const JsonValue& deals) {
    std::vector<std::string> names;
    for (int32_t i = 0; i < deals.Count(); ++i) {
        if (deals[i].ToInt() == 0) continue;
        Analytics::SpecialDealGiftEvent(i);
        if (const SpecialDealConfig* deal = SpecialDealConfig::Get(i + 1)) names.push_back(deal->GetTitleLabel());
    }
    return names;
}

void ApplyGift(PlayerModel& pm, const JsonValue& gift) {
    const bool isCrowns = gift["item"].ToText() == "CROWNS";
    const int32_t quantity = gift["quantity"].ToInt();
    std::vector<std::string> names;
    if (isCrowns)
        names.push_back(NameOfCrownGift(pm, quantity));
    else if (gift["item"].ToText() == "SPECIALDEALS" && gift["specialDealsList"].IsList())
        names = NamesOfGivenDeals(gift["specialDealsList"]);
    if (isCrowns && quantity < 0) return;
    ShowSyncPopup("popup_gift_received_title",
                  SyncText(names.size() > 1 ? "multiple_deals_received" : "popup_gift_received",
                           NumericFormatter::ToDelimitedString(quantity), fmt::format("{}", fmt::join(names, ", "))));
}

// Purchases made elsewhere: element 0 is crowns, element 2 VIP points.
void ApplyPurchases(const JsonValue& purchases) {
    if (purchases.Count() == 0 || !purchases.IsList()) return;
    const int32_t crowns = purchases[0].ToInt(), points = purchases[2].ToInt();
    DBG::Log("[Player] PURCHASES RETURNED! crowns = {0}", DBG::INFO, DBG::Player, crowns);
    if (crowns > 0)
        GlobalMessage::Add(SyncText("purchasedresource_purchased", NumericFormatter::ToDelimitedString(crowns) + " " +
                                                                       UIMarkup::GetResourceTextIcon(TagEnum::GEMS)));
    if (points > 0)
        GlobalMessage::Add(SyncText("popup_gift_received", NumericFormatter::ToDelimitedString(points),
                                    MiscMessageMgr::GetWithLoc("resource_text_vip_points")));
}

void ApplyPossessions(PlayerModel& pm, const JsonValue& data) {
    const JsonValue& crowns = data["crownsAndStarter"];
    if (crowns.IsMap()) {
        pm.SetServerStats(crowns["serverCrowns"].ToInt(), crowns["serverDeals"]);
        if (!crowns["serverDeals"].Items().empty()) Main::EnsurePurchases();
    }
    SpecialDealMgr::ResetWaitingForSync();
    if (pm.HasBeenLoaded())
        for (const JsonValue& entry : data["gifts"].Items()) ApplyGift(pm, entry["gift"]);
    ApplyPurchases(data["purchases"]);
}

// Videos and discounts that wait for their next time.
void ApplyCooldowns(PlayerModel& pm, const JsonValue& data) {
    constexpr int64_t MINUTE = 60;
    if (const auto time = data["VIPR"].To<int64_t>()) pm.SetLastVIPRetrainResetTime(*time);
    if (const auto time = data["ISReset"].To<int64_t>()) pm.SetVideosWatchedResetTime(*time - *time % MINUTE);
    if (const auto count = data["ISCount"].To<int32_t>()) {
        pm.SetDailyVideosCompleted(*count);
        pm.SetDailyVideosWatched(*count);
    }
    pm.sm.VideoTipPlayerSync(data);
    if (const auto time = data["ArtifactSingleCraftDiscountCdEnd"].To<int64_t>())
        pm.SetArtifactSingleCraftDiscountResetTime(*time);
    if (const auto time = data["ArtifactMultiCraftDiscountCdEnd"].To<int64_t>())
        pm.SetArtifactMultiCraftDiscountResetTime(*time);
}

std::string GetLocalDate(int64_t milliseconds) {
    const std::time_t seconds = milliseconds / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    return UIMarkup::GetDateStringSansYear(static_cast<double>(seconds + local.tm_gmtoff));
}

// From the game's makers.
void ShowSystemMessages(const JsonValue& messages) {
    if (!messages.IsList()) return;
    std::string text;
    for (const JsonValue& message : messages.Items()) {
        if (const auto time = message["displayTime"].To<int64_t>()) text += GetLocalDate(*time) + " - ";
        if (message["message"].IsText()) text += engine::EscapeMarkup(message["message"].ToText()) + "\n\n";
    }
    DBG::Log("[Player] Messages = {0}", DBG::INFO, DBG::Server, text);
    ShowSyncPopup("system_message_title", text);
}

bool HasClockDrifted(const JsonValue& data) {
    const JsonValue& time = data["time"];
    return time.IsNumber() && std::abs(Main::GetUnwarpedTimeMilliseconds() - time.ToDouble()) >
                                  double{GlobalVars::TIME_BEHIND_FOR_ERROR} * 1000;
}

}  // namespace

void Player::PlayerSyncCallback(const JsonValue& data, bool isFirstSync) {
    if (eventPlaySync) eventPlaySync(data);
    DBG::Log("[Player] Player Sync", DBG::INFO, DBG::Server);
    if (!isFirstSync) GlobalVars::SyncSystemSwitches(data, false);
    PlayerModel* pm = Main::pm();
    if (!pm) return;
    const SyncedChanges changes;
    ApplyExistingNetworks(*pm, data["existing_networks"]);
    ApplyConnectedNetworks(*pm, data["connected_networks"]);

    PlayerStatusModel* status = GetPlayerStatusModel();
    if (status && !Main::IsInRealMultiplayerPlayerAttack()) status->rating = data["rating"].ToDouble(status->rating);
    pm->sm.SyncAvailableFTUEEmissaryRewards(data);
    m_dailyAlliance.Load(data, isFirstSync);
    m_allianceDailyReport.Load(data, isFirstSync);
    ApplyAlliance(*pm, data, isFirstSync);
    ApplyLeague(*pm, data);
    ApplyAllianceChange(*pm, data["allianceId"].ToInt(-1));
    ApplyBattles(*pm, data);
    ApplyCommandPost(*pm, data);
    WarLootDelivery::TakeFromSync(data["warLoot"], isFirstSync);
    ApplyMerchantLogins(*pm, data);
    ApplyMailbox(*this, data);
    if (!data["forceUpdate"].IsNull()) Main::SetNeedsUpdate();
    ApplyPossessions(*pm, data);
    RefusedPayments::TakeFromSync(data["refusedPayments"], isFirstSync);
    Recruits::GetByServer(data);
    EventSync::Apply(*pm, data);
    SupplyDropEventConfig::Sync(data);
    TreasurePasses::Sync(*pm, data);
    OfferSync::Apply(*pm, data);
    ApplyCooldowns(*pm, data);
    VideoRewardConfig::Sync(data["dailyVideoRewards"]);
    TravelingMerchantVisit::Sync(data);
    if (Main::IsAtPeacefulHome()) pm->sm.LoadServerModelData(data, true);
    AdMgr::TakeRewards(data);
    ShowSystemMessages(data["system_messages"]);

    if (data["pendingattack"].ToBool())
        GlobalVars::isUnderAttack = true;
    else
        Main::Context().forceLogin = false;
    if (const auto& localData = Main::Context().localData) localData->SaveIfQueued();
    if (HasClockDrifted(data)) Main::SoftReset();
}

}  // namespace game
