/*
 * Turns lucky draws, gifts and purchases into trade goods in a player's stock. A roll finds the
 * drop entry of its source at the player's age, draws a marble and cuts the amount to the room
 * left; random gifts pick a good from the configuration instead. Drops and gifts that are granted
 * here end in GrantGood, which adds the stock, advances the events and refreshes the displays.
 * Purchases check room and crowns first, then pay, add the goods and save in one go.
 */
#include "progression/collections/Collectible.h"

#include <algorithm>
#include <limits>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleMgr.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/collections/TradeGoodDropConfig.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "services/analytics/Analytics.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/ResourceNeed.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

// Entities tagged as mines share the single source GoldMine, and so its drop settings; others are
// a source under their own id.
TagEnum DropSourceOf(const EntityController& entity) {
    return entity.HasTag(TagEnum::mine) ? TagEnum::GoldMine : entity.entityId;
}

// Returns the researched stat that adds lucky marbles to a source's bag.
TagEnum ChanceStatOf(TagEnum source) {
    switch (source) {
        case TagEnum::deer:
        case TagEnum::boar:
            return TagEnum::TECH_LEATHER_CHANCE;
        case TagEnum::rabbit:
        case TagEnum::fox:
        case TagEnum::bear:
            return TagEnum::TECH_FUR_CHANCE;
        case TagEnum::fruit_tree:
            return TagEnum::TECH_CIDER_CHANCE;
        case TagEnum::GoldMine:
        case TagEnum::GoldMine2:
            return TagEnum::TECH_METAL_CHANCE;
        case TagEnum::combat:
        case TagEnum::combat_4stars:
        case TagEnum::combat_5stars:
            return TagEnum::TECH_DIAMOND_CHANCE;
        default:
            return TagEnum::NULL_TAG;
    }
}

// Returns null without drop settings, without a player or without an entry for the player's age. A
// caller that gets an entry may therefore use Main::pm() and TradeGoodDropConfig::Get(source)
// without checking them again.
const MarbleLootTableEntryConfig* FindDropEntry(TagEnum source) {
    const TradeGoodDropConfig* drop = TradeGoodDropConfig::Get(source);
    return drop && Main::pm() ? drop->GetMarbleLootEntry(Main::pm()->GetAge()) : nullptr;
}

// The result is negative when grants that ignore the cap have overfilled the stock: a cap of 10
// and a stock of 12 give -2. Callers therefore test for less than 1 and not for 0.
int32_t RoomForGood(const PlayerModel& player, TagEnum good) {
    return player.GetTotalMaxStat(TagEnum::COLLECTIBLES) - player.GetTotalStat(good);
}

// Draws a marble. Returns nothing for an unlucky one, and the good with an amount of 0 when it finds no room.
Collectible::Amount RollDrop(TagEnum source, bool ignoreCap) {
    const MarbleLootTableEntryConfig* entry = FindDropEntry(source);
    // The marble comes last, so that a guided sequence or a source without an entry doesn't use up
    // a draw.
    if (RailsMgr::IsEnabled() || !entry || !Main::pm()->CheckForLuckyMarble(source)) return {};
    const TagEnum good = TradeGoodDropConfig::Get(source)->tradeGoodKey;
    // With ignoreCap the room is the largest int32_t, so neither the test for room nor the
    // std::min below can limit the drop.
    const int32_t room = ignoreCap ? std::numeric_limits<int32_t>::max() : RoomForGood(*Main::pm(), good);
    // Naming the good with 0 lets CollectibleRoll tell a full store, which needs a message, from
    // an unlucky marble.
    if (room < 1) return {good, 0};
    // Equal or reversed bounds mean a fixed minAmount, with no random draw. Otherwise, bounds of 2
    // and 5 may give 4, which a room of 3 cuts to 3.
    const bool isFixed = entry->minAmount >= entry->maxAmount;
    return {good, std::min(room, isFixed ? entry->minAmount
                                         : Util::RandomRangeInclusive(entry->minAmount, entry->maxAmount))};
}

// The generator is passed in so that picks for a battle can use their own. It gets the number of
// goods as its upper bound and must stay below it: for 5 goods it is called with 0 and 5, and only
// 0 to 4 are valid indices.
TagEnum PickGood(bool national, int32_t (*draw)(int32_t min, int32_t max)) {
    const std::vector<TagEnum> goods = CollectibleConfig::GetTags(national);
    if (goods.empty()) return TagEnum::NULL_TAG;
    return goods[static_cast<size_t>(draw(0, static_cast<int32_t>(goods.size())))];
}

// Falls back to the home player when an attack has no attacker model, so callers always get a
// model to add to.
PlayerModel& ReceiverOfGoods() {
    PlayerModel* attacker = Main::IsInAttackState() ? BattleMgr::GetAttackerModel() : nullptr;
    return attacker ? *attacker : *Main::pm();
}

// The common part of the three ways to get goods.
void GrantGood(PlayerModel& player, TagEnum good, int32_t amount) {
    // The stock goes to the given player, who may be the attacker, but event progress below always
    // goes to the home player.
    player.SimAdd(good, amount);
    PlayerModel& home = *Main::pm();
    const bool isNational = Util::IsNationalCollectible(good);
    home.UpdateEventProgress(TagEnum::event_trade_good_collected, amount);
    if (isNational) home.UpdateEventProgress(TagEnum::event_collect_national_trade_goods, amount);
    // One condition covers both kinds, so a good that met both would still count only once for
    // this event.
    if (isNational || good == TagEnum::collectible_type3)
        home.UpdateEventProgress(TagEnum::event_collect_diamonds_and_ntgs, amount);
    Collectible::RefreshDisplays();
}

// Call this before GrantGood, as both callers do: wallet_size reads the current stock and so
// reports what the player had before the gift.
void RecordGoodEarned(const PlayerModel& player, TagEnum good, std::string_view action, std::string_view category,
                      std::string source) {
    Analytics::EarnEvent({.action = action,
                          .category = category,
                          .currency = good,
                          .free_amount = 1,
                          .base_amount = 1,
                          .objectName = std::move(source),
                          .wallet_size = player.GetTotalStat(good),
                          .cap = player.GetTotalMaxStat(TagEnum::COLLECTIBLES)});
}

}  // namespace

// --- bags

TagEnum Collectible::GetTradeGoodKey(const EntityController& entity) {
    // The player's age isn't asked here, so a good may be named although the source has no drop
    // entry at that age.
    const TradeGoodDropConfig* drop = TradeGoodDropConfig::Get(DropSourceOf(entity));
    return drop ? drop->tradeGoodKey : TagEnum::NULL_TAG;
}

int32_t Collectible::GetLuckyMarbles(TagEnum source) {
    const MarbleLootTableEntryConfig* entry = FindDropEntry(source);
    if (!entry) return 0;
    const TagEnum stat = ChanceStatOf(source);
    const int32_t chance = stat == TagEnum::NULL_TAG ? 0 : Main::pm()->GetTotalStat(stat);
    // A bag in which every marble is lucky gains nothing from research.
    if (chance < 1 || entry->luckyMarbles >= entry->totalMarbles) return entry->luckyMarbles;
    // Research is in percent and is turned into whole marbles. In a bag of 20 a marble is worth
    // 100 / 20 = 5 percent, so 2 lucky marbles and a chance of 12 give 2 + 12 / 5 = 4; the
    // remainder is lost. The outer std::max keeps the divisor at 1 for bags of more than 100,
    // where the division gives 0.
    const int32_t percentPerMarble = std::max(1, 100 / std::max(1, entry->totalMarbles));
    return entry->luckyMarbles + chance / percentPerMarble;
}

int32_t Collectible::GetTotalMarbles(TagEnum source) {
    const MarbleLootTableEntryConfig* entry = FindDropEntry(source);
    return entry ? entry->totalMarbles : 0;
}

std::optional<MarbleBag> Collectible::CreateTradeGoodDropBag(TagEnum source) {
    // Only missing drop settings mean no bag. A source with settings but no entry at this age gets
    // a bag of 0 marbles, which ValidateMarbleBag replaces once an entry applies.
    if (!TradeGoodDropConfig::Get(source)) return std::nullopt;
    return MarbleBag(GetTotalMarbles(source), GetLuckyMarbles(source));
}

void Collectible::ValidateMarbleBag(TagEnum source, MarbleBag& bag) {
    const int32_t size = GetTotalMarbles(source), lucky = GetLuckyMarbles(source);
    // An age reached or research finished can change either count. While both match, the bag is
    // left alone, so its course of draws goes on.
    if (bag.GetBagSize() != size || bag.GetNumLuckyMarbles() != lucky) bag = MarbleBag(size, lucky);
}

// --- rolls

Collectible::Amount Collectible::CollectibleRoll(EntityController& entity, bool ignoreCap) {
    const auto [good, amount] = RollDrop(DropSourceOf(entity), ignoreCap);
    if (good == TagEnum::NULL_TAG) return {};
    // The sound belongs to the lucky marble and plays even when the store turns out to be full.
    AudioMgr::Play(TagEnum::resource_collected);
    if (amount < 1) {
        CapacityErrorMessage(good);
        return {};
    }
    RewardMessage(good, &entity, amount);
    GrantGood(*Main::pm(), good, amount);
    // The statistic's tag is found by name, from the good's text and a suffix, so renaming a good
    // also changes the statistic that it counts towards.
    QuestMgr::AddLifetimeStat(Tag::GetTagFromString(ToText(good) + "_collected"), amount);
    QuestMgr::AddLifetimeStat(TagEnum::trade_good_collected, amount);
    return {good, amount};
}

Collectible::Amount Collectible::CombatRoll(int32_t victoryCount, bool ignoreCap) {
    // Only exactly 5 or 4 victories have a source of their own; any other count uses the plain
    // one.
    const TagEnum source = victoryCount == 5   ? TagEnum::combat_5stars
                           : victoryCount == 4 ? TagEnum::combat_4stars
                                               : TagEnum::combat;
    const Amount drop = RollDrop(source, ignoreCap);
    // A full store looks the same to the caller as an unlucky marble, and no message is shown for
    // it here.
    return drop.second >= 1 ? drop : Amount();
}

TagEnum Collectible::GetCombatNationalTradeGoodType(TagEnum nation) {
    // This is a plain lookup by nation: it draws no marble and checks neither room nor guided
    // sequence.
    const TradeGoodDropConfig* drop = TradeGoodDropConfig::Get(TagEnum::nation_tradegood, nation);
    return drop ? drop->tradeGoodKey : TagEnum::NULL_TAG;
}

TagEnum Collectible::GetRandomCollectible() {
    return PickGood(false, Util::RandomRange);
}

TagEnum Collectible::GetRandomCoalitionCollectible() {
    return PickGood(true, Util::RandomRange);
}

TagEnum Collectible::GetRandomCollectibleForBattle() {
    return PickGood(false, Util::RandomRangeForBattle);
}

TagEnum Collectible::GetRandomCoalitionCollectibleForBattle() {
    return PickGood(true, Util::RandomRangeForBattle);
}

// --- grants

TagEnum Collectible::GiveRandomCollectible(bool ignoreCap, EntityController* source, bool coalitionCollectible) {
    if (RailsMgr::IsEnabled()) return TagEnum::NULL_TAG;
    const TagEnum good = coalitionCollectible ? GetRandomCoalitionCollectible() : GetRandomCollectible();
    if (good == TagEnum::NULL_TAG) return good;
    PlayerModel& player = ReceiverOfGoods();
    if (!ignoreCap && RoomForGood(player, good) < 1) {
        CapacityErrorMessage(good);
        // The good is returned although nothing was granted, so a result other than NULL_TAG
        // doesn't prove that the stock has grown.
        return good;
    }
    RecordGoodEarned(player, good, "gather", "random_trade_good", source ? ToText(source->entityId) : "purchased");
    RewardMessage(good, source, 1);
    GrantGood(player, good, 1);
    return good;
}

bool Collectible::HasRoomForRandom(bool national) {
    // Asks about the home player's stock, also during an attack. An empty list of goods gives
    // false.
    return std::ranges::any_of(CollectibleConfig::GetTags(national),
                               [](TagEnum good) { return RoomForGood(*Main::pm(), good) > 0; });
}

// While there is any room, the whole amount is granted.
void Collectible::GiveCollectible(TagEnum good, const Grant& grant) {
    if (Main::pm()->IsInFTUE()) return;
    PlayerModel& player = ReceiverOfGoods();
    // Room for a single one is enough: with 9 of 10 in stock, a grant of 5 is made in full and
    // leaves 14.
    if (!grant.ignoreCap && RoomForGood(player, good) < 1) {
        if (grant.showMessage) CapacityErrorMessage(good);
        return;
    }
    RecordGoodEarned(player, good, "looted", "rare", "bonus");
    if (grant.showMessage) RewardMessage(good, grant.source, grant.amount);
    GrantGood(player, good, grant.amount);
    QuestMgr::AddLifetimeStat(TagEnum::trade_good_collected, grant.amount);
}

void Collectible::RewardMessage(TagEnum good, EntityController* source, int32_t amount) {
    WinMgr::QueueTradeGoodIntoInventory(ToText(good), amount);
    const std::string count = NumericFormatter::ToDelimitedString(amount), icon = UIMarkup::GetResourceTextIcon(good);
    const std::string name = CollectibleConfig::NameOf(good);
    // A source shows the text as a bubble of its own; goods without one, such as purchased ones,
    // are announced in a global message.
    if (source)
        source->AddBubbleText(count + icon + " " + name);
    else
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("collectible_received", count, icon, name));
}

void Collectible::CapacityErrorMessage(TagEnum good) {
    // Up to the third age a full store is passed over in silence, so callers can't count on the
    // player having seen a message.
    if (Main::pm()->GetAge() <= 3) return;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("collectible_capacity_reached", UIMarkup::GetResourceTextIcon(good),
                                                  UIMarkup::errorColor, CollectibleConfig::NameOf(good),
                                                  UIMarkup::endMarkup));
}

// Reads the stock as it stands, so call it after the goods have been added or removed.
void Collectible::RefreshDisplays() {
    WinMgr::UpdateInventoryWin();
    WinMgr::OnArmyChanged();
    WinMgr::UpdateTradeWin();
    for (const auto& container : TagQuery::All(TagEnum::trade_good_container)) container->UpdateSecondaryDisplay();
}

// --- buying

int32_t Collectible::GetCrownValue(TagEnum good) {
    const CollectibleConfig* config = CollectibleConfig::Get(good);
    return config ? config->crownValue : 0;
}

int32_t Collectible::GetTotalCrownValue(std::span<const Amount> goods) {
    // Adding up in double keeps a large order from overflowing int32_t, and the cast at the end
    // holds the sum at the type's limit. 3 goods at 4 crowns and 2 at 5 cost 12 + 10 = 22.
    double crowns = 0;
    for (const auto& [good, count] : goods) crowns += static_cast<double>(GetCrownValue(good)) * count;
    return engine::SaturatingCast<int32_t>(crowns);
}

bool Collectible::CapacityCheck(TagEnum good, int32_t amount) {
    // An amount that fills the store exactly still fits: room for 3 accepts 3 and refuses 4.
    // Nothing is reserved by this check.
    if (RoomForGood(*Main::pm(), good) >= amount) return true;
    // Up to the second age the refusal is silent.
    if (Main::pm()->GetAge() <= 2) return false;
    const auto storehouse = TagQuery::First(TagEnum::trade_good_storage);
    // The advice follows the first storehouse found: buy one if there is none, speed up a running
    // upgrade, or else start one.
    const char* advice = !storehouse                 ? "resource_buy_storehouse"
                         : storehouse->IsUpgrading() ? "resource_speedup_storehouse"
                                                     : "resource_upgrade_storehouse";
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("resource_cant_hold", UIMarkup::GetResourceTextIcon(good)) + "\n" +
                       MiscMessageMgr::GetWithLoc(advice));
    return false;
}

bool Collectible::CheckCanBuy(std::span<const Amount> goods) {
    // Stops at the first entry that fails, so the player gets at most one complaint per attempt.
    // Whatever isn't a trade good fails here, since crowns can't replace it.
    return std::ranges::all_of(goods, [](const Amount& lack) {
        if (Util::IsCollectible(lack.first)) return CapacityCheck(lack.first, lack.second);
        GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("trade_input_missing", UIMarkup::GetResourceTextIcon(lack.first)));
        return false;
    });
}

bool Collectible::BuyWithCrowns(std::span<const Amount> goods, EntityController& building,
                                std::string_view recipeName) {
    const int32_t price = GetTotalCrownValue(goods);
    // Room is checked before crowns, so that the player isn't offered the store of crowns for
    // goods that wouldn't fit. Up to here nothing has changed, and a refusal needs no undoing.
    if (!CheckCanBuy(goods) || !HasCrowns(price)) return false;

    SpendRecord spend = Analytics::SpendOf(building, {.action = "finish",
                                                      .category = "recipe",
                                                      .classification = recipeName,
                                                      .currency = TagEnum::GEMS,
                                                      .cost = price});
    ++spend.objectLevel;
    Analytics::SpendEvent(spend);
    // Goods without a crown value can bring the price to 0, and then nothing is subtracted.
    if (price > 0) building.pm->SimSubtract(TagEnum::GEMS, price);
    for (const auto& [good, amount] : goods) {
        Analytics::EarnEvent(Analytics::EarnOf(building, {.action = "buy",
                                                          .category = "rare",
                                                          .classification = recipeName,
                                                          .currency = good,
                                                          .free_amount = amount,
                                                          .base_amount = amount}));
        // Added directly and not through GrantGood, so a purchase doesn't advance the events for
        // collected goods.
        building.pm->SimAdd(good, amount);
    }
    // Saved after both the payment and the goods, so that the saved state never holds one without
    // the other.
    Main::SavePlayerState();
    RefreshDisplays();
    return true;
}

}  // namespace game
