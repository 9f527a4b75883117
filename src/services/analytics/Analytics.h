#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"

namespace engine {
class Referable;
}

namespace game {

struct Clan2;
class AnalyticsEvent;
class EntityController;
class PlayerModel;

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
    int64_t wallet_size = 0, cap = 0;              // before
    const PlayerModel* alternatePlayer = nullptr;  // the player that the record is about, if it isn't the home player
    int32_t allianceId = -1;
};

// A store payment.
struct RevenueRecord {
    std::string sku;
    double total = 0;  // US dollars
    int64_t crownsPurchased = 0, crownWallet = 0;
    std::string transactionId, priceLocale;
    double price = 0;  // in the currency that priceLocale names
    std::string currencyCode{}, name{};
    int32_t saleId = 0;
    std::string sale{}, package{};
};

// Records of how the game is used, for the configured collector. The features' typed events stand in
// services/analytics/events, one header for each topic; AnalyticsEvent.h tells how they work. This header has the
// records that everybody sends.
struct Analytics {
    template <class Event>
    static Event& GetEvent(const engine::Referable* owner = nullptr);
    template <class Event>
    static bool IsInProgress(const engine::Referable* owner = nullptr);
    static void EndEvent(const AnalyticsEvent& event);
    static void EndAllEvents();  // sends nothing

    static void ErrorEvent(std::string_view type, std::string_view source, std::string_view detail);
    static void FTUEEvent(std::string_view step);  // of a new player

    // --- currencies
    static void EarnEvent(const EarnRecord& record);
    static void SpendEvent(const SpendRecord& record);
    static void SpendEvent(std::string_view action, std::string_view category, TagEnum currency, int64_t cost) {
        SpendEvent({.action = action, .category = category, .currency = currency, .cost = cost});
    }
    // With the object's name and level, and what its owner has of the currency now.
    static EarnRecord EarnOf(const EntityController& object, EarnRecord record);
    static SpendRecord SpendOf(const EntityController& object, SpendRecord record);
    static void RevenueEvent(const RevenueRecord& record);
    static void GiftEvent(TagEnum currency, int32_t amount, int32_t walletSize);
    static void SpecialDealGiftEvent(int32_t specialDeal);

    // --- the player and the device
    static void UserEvent(std::string_view milestone);  // the name of an event tag
    static void AllianceEvent(const Clan2& alliance);   // founded
    static void NetworkEvent(std::string_view network, std::string_view id, std::string_view name,
                             std::string_view email, std::string_view gender);
    static void ShieldEvent(std::string_view state, std::string_view action, double seconds,
                            const PlayerModel* alternatePlayer = nullptr);
    static void MemoryEvent(std::string_view device, int32_t totalPages, int32_t freePages);
    static void UidAssignedEvent();

    // --- battles. Times are milliseconds since 1970.
    static void PVPBattleEvent(double time, bool isWorldWar);
    static void PVEBattleEvent(double time);
    static void BattleStatsEvent(double time, bool isWorldWar);
    static void DefenderBattleStatsEvent(bool isWorldWar);
    // Steps on the way into a battle and out of it.
    static void BattleFunnelPvpEvent(std::string_view step, int32_t defenderId, bool isWorldWar);
    static void BattleFunnelPveEvent(std::string_view step, std::string_view name);
    static void BattleLoadEvent(std::string_view step, std::string_view milliseconds, std::string_view defenderId,
                                int32_t sequence);  // -1: none

  private:
    using Opener = std::unique_ptr<AnalyticsEvent> (*)();
    static AnalyticsEvent& FindOrOpen(std::string_view callType, const engine::Referable* owner, Opener open);
    static bool IsOpen(std::string_view callType, const engine::Referable* owner);
};

}  // namespace game
