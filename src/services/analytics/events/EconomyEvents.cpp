/*
 * Turns gains and expenses of the player into analytics records. Most methods fill an EarnRecord
 * or SpendRecord and pass it to the Send of their class, which copies it into the event's record
 * with FillEarnRecord or FillSpendRecord and then finishes the event. Building expenses first go
 * through SendBuilding, which sets the fields they share. Wallet sizes come from the caller or
 * from CrownsHeld; where an entity is involved, EarnOf and SpendOf of Analytics prepare the
 * record.
 */
#include "services/analytics/events/EconomyEvents.h"

#include "app/Main.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "services/analytics/EconomyAnalytics.h"
#include "world/entity/EntityController.h"
#include "world/market/MarketItemConfig.h"
#include "world/rules/BuyoutCalculator.h"

namespace game {

namespace {

// Returns an empty text for an entity without a market item, so the record is still sent.
std::string MarketCategory(const EntityController& entity) {
    const MarketItemConfig* item = MarketItemConfig::GetByName(entity.entityId);
    return item ? item->category : std::string();
}

// Reads the balance at the moment of the call, or 0 without a player. Whether a payment is already
// included depends on when the caller reports it.
int64_t CrownsHeld() {
    return Main::pm() ? Main::pm()->GetTotalStat(TagEnum::GEMS) : 0;
}

}  // namespace

void EarnEvent::Send(EarnRecord record) {
    // All of the base amount counts as free: 50 earned gives a free amount of 50, and a value set
    // by the caller is overwritten. The record is taken by value, so the caller's copy stays as it
    // was.
    record.free_amount = record.base_amount;
    FillEarnRecord(Call, record);
    Finish({});
}

// The level reached is reported as the object name, so level 12 becomes "12". Category and
// classification carry the literal text "null".
void EarnEvent::LevelUp(int32_t level, TagEnum currency, int64_t amount, int64_t walletSize, int64_t cap) {
    Send({.action = "level_up",
          .category = "null",
          .classification = "null",
          .currency = currency,
          .base_amount = amount,
          .objectName = std::to_string(level),
          .wallet_size = walletSize,
          .cap = cap});
}

// Looks up balance and cap itself, while most other rewards get them from the caller. Both are 0
// without a player.
void EarnEvent::RewardInviteAlliance(int32_t crowns) {
    Send({.action = "join_alliance",
          .category = "faux_alliance",
          .currency = TagEnum::GEMS,
          .base_amount = crowns,
          .quantity = 0,
          .wallet_size = CrownsHeld(),
          .cap = Main::pm() ? Main::pm()->GetTotalMaxStat(TagEnum::GEMS) : 0});
}

void EarnEvent::BattleWon(std::string_view battle, std::string_view type, TagEnum currency, int64_t amount,
                          int64_t walletSize, int64_t cap) {
    SendBattle("won", battle, type, currency, amount, walletSize, cap);
}

void EarnEvent::BattleLost(std::string_view battle, std::string_view type, TagEnum currency, int64_t amount,
                           int64_t walletSize, int64_t cap) {
    SendBattle("lost", battle, type, currency, amount, walletSize, cap);
}

// The battle becomes the classification and its type the object name; only the action tells a won
// battle from a lost one.
void EarnEvent::SendBattle(std::string_view action, std::string_view battle, std::string_view type, TagEnum currency,
                           int64_t amount, int64_t walletSize, int64_t cap) {
    Send({.action = action,
          .category = "battle",
          .classification = battle,
          .currency = currency,
          .base_amount = amount,
          .objectName = std::string(type),
          .wallet_size = walletSize,
          .cap = cap});
}

void EarnEvent::Rebate(const EntityController& entity, TagEnum currency, int64_t amount) {
    // Kept in a local variable so that the text stays alive until Send returns, which matters if
    // the record holds it as a view.
    const std::string category = MarketCategory(entity);
    Send(Analytics::EarnOf(entity, {.action = "bonus",
                                    .category = "rebate",
                                    .classification = category,
                                    .currency = currency,
                                    .base_amount = amount}));
}

void EarnEvent::Withdraw(const EntityController& vault, TagEnum currency, int64_t amount) {
    Send(Analytics::EarnOf(vault,
                           {.action = "withdraw", .category = "vault", .currency = currency, .base_amount = amount}));
}

void EarnEvent::FyberReward(TagEnum currency, int64_t amount, int64_t walletSize) {
    Send({.action = "fyber_reward",
          .category = "fyber",
          .currency = currency,
          .base_amount = amount,
          .wallet_size = walletSize});
}

void EarnEvent::EventReward(std::string_view category, int32_t tier, TagEnum currency, int64_t amount,
                            int64_t walletSize, int64_t cap, std::string_view object, int32_t quantity) {
    // The tier is reported as text in the classification, so tier 3 becomes "3"; the object name
    // is left for the reward itself.
    const std::string classification = std::to_string(tier);
    Send({.action = "event_reward",
          .category = category,
          .classification = classification,
          .currency = currency,
          .base_amount = amount,
          .objectName = std::string(object),
          .quantity = quantity,
          .wallet_size = walletSize,
          .cap = cap});
}

// The id goes into the object name, so expedition 7 is reported as "expedition_7". No
// classification is set.
void EarnEvent::ExpeditionReward(int32_t expeditionId, std::string_view category, TagEnum currency, int64_t amount,
                                 int64_t walletSize, int64_t cap) {
    Send({.action = "expedition_reward",
          .category = category,
          .currency = currency,
          .base_amount = amount,
          .objectName = "expedition_" + std::to_string(expeditionId),
          .wallet_size = walletSize,
          .cap = cap});
}

// It names neither an action nor an object.
void EarnEvent::RecruitAFriendReward(TagEnum currency, int64_t amount, int32_t recruitId, int64_t walletSize,
                                     int64_t cap) {
    // Writes the fields directly instead of using Send, so a change to FillEarnRecord has no
    // effect here and must be repeated by hand. Base, free and total amount are the same value,
    // and the recruit's id is part of the category: 5 gives "recruit_5".
    Finish({{"category", "recruit_" + std::to_string(recruitId)},
            {"classification", "recruit"},
            {"currency", currency},
            {"base_amount", amount},
            {"tech_amount", 0},
            {"boost_amount", 0},
            {"free_amount", amount},
            {"paid_amount", 0},
            {"total_amount", amount},
            {"wallet_size", walletSize},
            {"resource_cap", cap},
            {"vip_level", VipBonusConfig::CurrentLevel()}});
}

void SpendEvent::Send(const SpendRecord& record) {
    FillSpendRecord(Call, record);
    // The VIP level is added here, so every expense sent this way carries it without the callers
    // having to set it.
    Finish({{"vip_level", VipBonusConfig::CurrentLevel()}});
}

// Overwrites action, category, classification, object name and level, whatever the record held
// before; currency, cost, quantity and wallet size stay as the caller set them. The level is the
// current one plus levelDelta: a building at level 4 with a delta of 1 is reported as 5.
void SpendEvent::SendBuilding(std::string_view action, const EntityController& entity, int32_t levelDelta,
                              SpendRecord record) {
    const std::string category = MarketCategory(entity);
    record.action = action;
    record.category = "building";
    record.classification = category;
    record.objectName = ToText(entity.entityId);
    record.objectLevel = entity.GetLevel() + levelDelta;
    Send(record);
}

void SpendEvent::StartBuilding(const EntityController& entity, TagEnum currency, int64_t cost, int32_t quantity,
                               int32_t levelDelta) {
    SendBuilding("start", entity, levelDelta,
                 Analytics::SpendOf(entity, {.currency = currency, .cost = cost, .quantity = quantity}));
}

// The cost is asked from the entity's running job, so report this while the job still exists.
void SpendEvent::FinishBuilding(const EntityController& entity) {
    SendBuilding("finish", entity, 1,
                 {.currency = TagEnum::GEMS, .cost = entity.GetJobBuyThroughCost(), .wallet_size = CrownsHeld()});
}

// A refund is a negative expense of the same action.
void SpendEvent::CancelBuilding(const EntityController& entity, TagEnum currency, int64_t refund) {
    // A refund of 300 is reported as a "start" with cost -300 and quantity -1, so sums over that
    // action balance out. The level delta keeps its default.
    StartBuilding(entity, currency, -refund, -1);
}

// Differs from FinishBuilding in taking the price from the caller, as there need be no running job
// to ask.
void SpendEvent::InstantUpgrade(const EntityController& entity, int64_t cost) {
    SendBuilding("instant_upgrade", entity, 1, {.currency = TagEnum::GEMS, .cost = cost, .wallet_size = CrownsHeld()});
}

// The counterpart of EarnEvent::Withdraw: both use the category "vault", so the two directions can
// be matched.
void SpendEvent::Deposit(const EntityController& vault, TagEnum currency, int64_t amount) {
    Send(Analytics::SpendOf(vault, {.action = "deposit", .category = "vault", .currency = currency, .cost = amount}));
}

// The price is worked out from the remaining seconds, so pass the time left before the upgrade is
// completed. The level is one above the given quality: quality 2 is reported as 3.
void SpendEvent::FinishArtifactUpgrade(int32_t artifactId, int32_t quality, double secondsLeft) {
    Send({.action = "finish",
          .category = "artifact",
          .classification = "artifact",
          .currency = TagEnum::GEMS,
          .cost = BuyoutCalculator::ConvertTimeToGems(secondsLeft, true),
          .objectName = std::to_string(artifactId),
          .objectLevel = quality + 1,
          .wallet_size = CrownsHeld()});
}

}  // namespace game
