#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

struct Clan2;
class EntityController;
class Quest;

// An amount that the player earned, and its source. Free amounts can be told apart by their origin.
struct EarnRecord {
    std::string_view action, category, classification;
    TagEnum currency{};
    int64_t free_amount = 0, base_amount = 0, tech_amount = 0, artifact_amount = 0, boost_amount = 0;
    std::string objectName{};
    int32_t objectLevel = 0;
    int64_t paid_amount = 0;
    int32_t quantity = 1;
    int64_t wallet_size = 0, cap = 0;  // before
};

// An amount that the player spent, and its purpose.
struct SpendRecord {
    std::string_view action, category, classification;
    TagEnum currency{};
    int64_t cost = 0;
    std::string objectName{};
    int32_t objectLevel = 0;
    int32_t quantity = 1;
    int64_t wallet_size = 0, cap = 0;  // before
    int32_t alternatePlayer = 0, allianceId = -1;
};

// A store payment.
struct RevenueRecord {
    std::string sku;
    double total = 0;  // US dollars
    int64_t crownsPurchased = 0, crownWallet = 0;
    std::string transactionId, priceLocale;
    double price = 0;  // in the currency that priceLocale names
};

// Events that tell how the game is used. Nothing leaves this computer yet.
struct Analytics {
    PENDING("analytics");
    // Steps from the start to the city, with the time that each took.
    static void BeginLoading() {}
    static void PassStep(std::string_view) {}
    static void FinishLoading() {}

    static void ErrorEvent(std::string_view, std::string_view, std::string_view) {}  // type, source, detail
    static void UserEvent(std::string_view) {}
    static void UidAssignedEvent() {}
    static void EarnEvent(const EarnRecord&) {}
    static void SpendEvent(const SpendRecord&) {}
    static void SpendEvent(std::string_view action, std::string_view category, TagEnum currency, int64_t cost) {
        SpendEvent({.action = action, .category = category, .currency = currency, .cost = cost});
    }
    // With the object's name and level, and what its owner has of the currency now.
    static EarnRecord EarnOf(const EntityController& object, EarnRecord record);
    static SpendRecord SpendOf(const EntityController& object, SpendRecord record);
    static void ShieldEvent(std::string_view, std::string_view, double) {}   // state, action, seconds
    static void PaymentEvent(std::string_view, std::string_view = {}) {}     // step on the way to a purchase, package
    static void DialogEvent(std::string_view, std::string_view, int32_t) {}  // dialog, object, level
    static void RevenueEvent(const RevenueRecord&) {}
    static void HandleThirdPartyAnalytics(const RevenueRecord&) {}     // for attribution
    static void VipWindowEvent(std::string_view, std::string_view) {}  // it opens: its tab, from where
    static void VipWindowClosedEvent(std::string_view) {}              // the tab that showed
    static void DialogAnswerEvent(std::string_view) {}                 // "confirm" or "close"
    static void WindowOpenedEvent(std::string_view) {}                 // its name
    static void WindowClosedEvent(std::string_view) {}
    // The window of offers has opened: group of tabs, from where, picture, package.
    static void OffersOpenedEvent(std::string_view, std::string_view, std::string_view, std::string_view) {}
    static void VideoEvent(std::string_view, std::string_view) {}  // what happened, where
    static void EventBuildingEvent(std::string_view, TagEnum) {}   // what happened, its kind
    static void SetLoginType(std::string_view) {}
    static void QuestEvent(std::string_view, const Quest&) {}  // started, completed or failed
    static void EndAllEvents() {}
    static void FTUEEvent(std::string_view) {}                                        // a step of a new player
    static void ChangeTab(std::string_view, std::string_view) {}                      // dialog, tab
    static void EnterFunnel(std::string_view, std::string_view, std::string_view) {}  // to a payment
    static void BattleFunnelPvpEvent(std::string_view, int32_t, int32_t) {}           // steps on the way into a battle
    static void BattleFunnelPveEvent(std::string_view, std::string_view) {}
    static void PvPBattleEvent(double /*seconds*/, bool /*isWorldWar*/) {}
    static void PvEBattleEvent(double /*seconds*/) {}
    static void BattleStatsEvent(double /*seconds*/, bool /*isWorldWar*/) {}
    static void DefenderBattleStatsEvent(double /*seconds*/, bool /*isWorldWar*/) {}
    static void BattleLoadEvent(std::string_view, std::string_view, std::string_view, int32_t) {}

    static void GiftEvent(TagEnum, int32_t, int32_t) {}                   // currency, amount, what the player had
    static void SpecialDealGiftEvent(int32_t) {}                          // the deal's place in the server's list
    static void ReceivedTroopDonationEvent(TagEnum, int32_t, int32_t) {}  // troop, level, donor
    static void LeagueEvent() {}                                          // the league may have changed
    static void AllianceUserEvent(std::string_view, int32_t) {}  // Join, Leave, DonateTroops; the alliance's id
    static void AllianceEvent(const Clan2&) {}                   // founded
    static void PlayerOptIn() {}                                 // to world wars

    static std::string GetAPIKey() { return {}; }
    static void LoadAnalyticsEventsFromDisk() {}
    static void DispatchAnalyticsEvents(int32_t) {}
    static void Flush() {}
    static void FlushPreEnrichmentQueue() {}
};

}  // namespace game
