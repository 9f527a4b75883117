/*
 * Works out what the city's buildings have to lose, and later tells what is left. DistributeLoot
 * finds a total for each row of LOOT_CATEGORIES, splits it among the buildings through their offer
 * methods, adds trade goods and special containers, and then sums the offers into BattleState as
 * the starting amounts. That order is needed, because the sums are read back from the buildings.
 * In a war the total comes from the battle's record instead of from what the buildings hold. The
 * later functions read BattleState, pick rewards by the number of stars, or lower the loot that
 * the result shows.
 */
#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/WarSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "progression/collections/CollectibleConfig.h"
#include "services/devtools/ReplayTester.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilResources.h"

// How much can be taken from the city, and from which building. The buildings keep their shares themselves.
namespace game {
namespace {

using Entity = EntityController;

// Each resource is looted in two categories: what waits in generators, and what lies in storages.
struct LootCategory {
    // Goes in front of the total in the recorded replay call, so changing the text changes the
    // record.
    const char* logName;
    TagEnum resource;
    bool isStored;
    // Pointers to members let one function serve all the rows: held tells what the building has,
    // offer hands it the part that can be taken.
    int (Entity::*held)() const;
    void (Entity::*offer)(int);
};

// clang-format off
constexpr LootCategory LOOT_CATEGORIES[] = {
    {"foodInGeneratorsToLoot: ", TagEnum::FOOD, false, &Entity::GetFoodAvailableInGenerator, &Entity::InitLootableGeneratorFood},
    {"goldInGeneratorsToLoot: ", TagEnum::GOLD, false, &Entity::GetGoldAvailableInGenerator, &Entity::InitLootableGeneratorGold},
    {"oilInGeneratorsToLoot: ",  TagEnum::OIL,  false, &Entity::GetOilAvailableInGenerator,  &Entity::InitLootableGeneratorOil},
    {"foodInContainersToLoot: ", TagEnum::FOOD, true,  &Entity::GetFoodAvailableInContainer, &Entity::InitLootableContainerFood},
    {"goldInContainersToLoot: ", TagEnum::GOLD, true,  &Entity::GetGoldAvailableInContainer, &Entity::InitLootableContainerGold},
    {"oilInContainersToLoot: ",  TagEnum::OIL,  true,  &Entity::GetOilAvailableInContainer,  &Entity::InitLootableContainerOil},
};
// clang-format on

struct LootFactors {
    float delta;       // for the difference in age
    float protection;  // the share of what is stored that can be taken
    // The most that a category's total can reach. It is applied to generators and storages
    // separately, so together they can come to twice the cap.
    float cap;
};

LootFactors LootFactorsOf(TagEnum resource) {
    const int32_t age = BattleMgr::GetDefenderModel()->GetAge();
    // An attacker of age 8 against a defender of age 5 has a lead of 3. A younger attacker has a
    // lead of 0, not a negative one.
    const int32_t lead = std::max(0, BattleMgr::GetAttackerModel()->GetAge() - age);
    const bool isOil = resource == TagEnum::OIL;
    const float delta =
        isOil ? GlobalVars::GetOilTownhallDeltaCoefficient(lead) : GlobalVars::townhallDeltaCoefficient(lead);
    // In a single-player attack the ages don't change the loot. The protection and the cap are
    // filled in all the same, but LootTotalOf returns before it would use them.
    return {Main::IsInSinglePlayerAttack() ? 1 : delta,
            isOil ? GlobalVars::GetOilTownhallProtectionByLevel(age) : GlobalVars::townhallProtectionByLevel(age),
            static_cast<float>(isOil ? GlobalVars::GetOilCapThatCanBeStolen(age)
                                     : GlobalVars::resourceCapThatCanBeStolen(age))};
}

// The guard boosts are percentages that add up: 20 and 30 leave a factor of 0.5. From 100 on the
// factor is 0, so it can't turn the loot negative.
float StorageGuardFactor() {
    int64_t guard = 0;
    for (const BattleMgr::EntityRef& boost : TagQuery::All(TagEnum::boost))
        guard += boost->GetBoostAmount(TagEnum::boost_storage_guard);
    return static_cast<float>(std::max<int64_t>(0, 100 - guard)) / 100;
}

int32_t LootTotalOf(const LootCategory& category, int64_t held) {
    // Everything held is offered, without a cap. A sum beyond 32 bits is cut to the largest value
    // instead of wrapping.
    if (Main::IsInSinglePlayerAttack()) return engine::SaturatingCast(static_cast<double>(held));
    const auto [delta, protection, cap] = LootFactorsOf(category.resource);
    const auto sum = static_cast<float>(held);
    // With 10,000 held, a protection of 0.25 and a delta of 0.5, storages without a guard offer
    // 1,250 and generators 2,500, unless the cap is lower. Generators use a fixed half instead of
    // the protection, and the guard doesn't cover them.
    return engine::RoundTowardZero(
        std::min(category.isStored ? protection * sum * delta * StorageGuardFactor() : sum * 0.5f * delta, cap));
}

// In a war the loot is the territory's, whatever the buildings hold. The battle's record keeps it: by the time of a
// replay there may be less, or another war.
int32_t WarLootTotalOf(const LootCategory& category) {
    const JsonValue& loot = Main::GetReplay()->data.GetWarLoot();
    // A negative amount in the record counts as nothing to take.
    const double available = std::max(0, loot[ToText(category.resource)].ToInt());
    // Storages stand for three quarters and generators for one quarter. Both are rounded down:
    // 1,001 gives 750 and 250.
    const auto sum = static_cast<float>(engine::RoundTowardZero(available * (category.isStored ? 0.75 : 0.25)));
    const LootFactors factors = LootFactorsOf(category.resource);
    // The protection and the storage guard play no part in a war; the difference in age and the
    // cap still do.
    return engine::RoundTowardZero(std::min(factors.delta * sum, factors.cap));
}

// Asks what the building is for and not what it holds, so an empty one can still take its part of
// a war's loot.
bool IsMadeFor(const LootCategory& category, const Entity& building) {
    return category.isStored ? building.HasResourceType(category.resource)
                             : building.GetHarvestResourceType() == category.resource;
}

// Shares are rounded up, so the last building may get a little less than its own.
void DistributeCategory(const LootCategory& category) {
    const bool isWar = BattleSession::HasWarLoot();
    std::vector<Entity*> buildings;
    int64_t held = 0;
    for (const BattleMgr::EntityRef& building : TagQuery::All(TagEnum::attack_lootable)) {
        const int32_t amount = (*building.*category.held)();
        // Outside a war a building with nothing is left out. So held is above zero whenever the
        // list has an entry, and the division below can't be by zero.
        if (isWar ? !IsMadeFor(category, *building) : amount < 1) continue;
        buildings.push_back(building.Get());
        held += amount;
    }
    const int32_t total = isWar ? WarLootTotalOf(category) : LootTotalOf(category, held);
    int32_t remaining = total;
    for (Entity* building : buildings) {
        // In a war the shares are equal, otherwise they follow what the building holds. Three
        // equal buildings and a total of 100 get 34, 34 and 32: a third is rounded up to 34 twice,
        // and the last gets what remains. Taking the smaller value keeps the offers from adding up
        // to more than the total.
        const float share = isWar ? 1 / static_cast<float>(buildings.size())
                                  : static_cast<float>((building->*category.held)()) / static_cast<float>(held);
        const int32_t amount =
            std::min(remaining, engine::RoundTowardZero(std::ceil(share * static_cast<float>(total))));
        (building->*category.offer)(amount);
        remaining -= amount;
    }
    // This is the total worked out, and not the sum of the offers. In a war it can be above zero
    // even when no building took a share.
    if (BattleSession::IsLogging())
        ReplayTester::RecordReplayCall("starting_resources", category.logName + std::to_string(total));
}

int32_t TradeGoodsToOffer(int64_t held) {
    constexpr int32_t MOST = 10'000;  // the count comes from another player's save
    const auto all = static_cast<int32_t>(std::min<int64_t>(held, MOST));
    // A single-player attack offers all the goods up to the limit, and a city without goods offers
    // none.
    if (all < 1 || Main::IsInSinglePlayerAttack()) return all;
    // With a protection of 0.75 and a delta of 0.5, 100 goods give 12. Two goods would give 0.25,
    // which is lifted to 1, so a city with any goods has at least one to lose. The delta is the
    // one for gold.
    const float share = (1 - GlobalVars::trade_good_loot_protection) * static_cast<float>(all);
    return std::max(1, engine::RoundTowardZero(LootFactorsOf(TagEnum::GOLD).delta * share));
}

// The only draws before the fighting: one for each good that is placed.
void DistributeTradeGoods(BattleState& battle, const PlayerModel& defender) {
    std::vector<Entity*> containers;
    for (const BattleMgr::EntityRef& building : TagQuery::All(TagEnum::attack_lootable))
        if (building->HasTag(TagEnum::trade_good_container)) containers.push_back(building.Get());
    // Without a container there is no draw, so the battle's random stream stays where it was.
    if (containers.empty()) return;

    std::vector<BattleMgr::TagAmount> stock;
    int64_t held = 0;
    for (const auto& good : Main::gameConfig().collectibles) {
        const int32_t count = defender.GetTotalStat(good->tag);
        if (!CollectibleConfig::IsOriginalTradeGood(good->tag) || count < 1) continue;
        stock.emplace_back(good->tag, count);
        // The list has the kinds that the city owns, whether or not the draws below place any of
        // them.
        battle.m_availableTradeGoods.push_back(good->tag);
        held += count;
    }
    const auto offered = static_cast<size_t>(TradeGoodsToOffer(held));
    // Stock is filled in the order of the game's configuration, and a draw is an index into it.
    // Changing that order, or the number of draws, would make the same seed place other goods.
    for (size_t placed = 0; placed < offered; ++placed) {
        if (stock.empty()) return DBG::Log("Failed to add collectibles for combat", DBG::SEVERE);
        // The draw is among kinds and not among single goods: a kind with one left is as likely to
        // be picked as a kind with 500.
        const auto good = stock.begin() + Util::RandomRangeForBattle(0, static_cast<int32_t>(stock.size()));
        // The containers take turns: seven goods in three containers are placed as 3, 2 and 2.
        containers[placed % containers.size()]->InitLootableTradeGoodContainer(good->first);
        // A kind that is used up leaves the stock, so the next draw is among fewer.
        if (--good->second < 1) stock.erase(good);
    }
}

void OfferWarLootContainers(const PlayerModel& defender) {
    // Here the share depends on the defender's age alone. A container's offer is worked out from
    // its own contents, with no common total, no cap and no storage guard.
    const float share = GlobalVars::townhallProtectionByLevelWarLootContainer(defender.GetAge());
    for (const BattleMgr::EntityRef& container : TagQuery::All(TagEnum::world_war_loot_container)) {
        for (const LootCategory& category : LOOT_CATEGORIES) {
            if (!category.isStored) continue;
            const auto held = static_cast<float>((*container.*category.held)());
            (*container.*
             category.offer)(engine::RoundTowardZero(LootFactorsOf(category.resource).delta * (share * held)));
        }
    }
}

void LogStartingResources(const BattleState& battle) {
    const auto log = [](const char* label, int32_t amount) {
        ReplayTester::RecordReplayCall("starting_resources", label + std::to_string(amount));
    };
    log("m_startingGold: ", battle.m_startingGold);
    log("m_startingFood: ", battle.m_startingFood);
    log("m_startingOil: ", battle.m_startingOil);
    if (const Entity* townHall = Util::GetCurrentWorldTownHall())
        log("roadloot: ", townHall->GetAvailableBattleRoadResources(TagEnum::GOLD));
}

// The callers add in 64 bits and narrow here: a negative sum becomes 0, and one that is too big
// becomes INT32_MAX.
int32_t AsLootAmount(int64_t sum) {
    return static_cast<int32_t>(std::clamp<int64_t>(sum, 0, INT32_MAX));
}

// The number of stars is the index: with rolls of 0, 1, 2 and 4, two stars bring 2. A list that is
// empty or too short brings 0.
int32_t RollForStars(const std::vector<int32_t>& rolls) {
    const auto stars = static_cast<size_t>(BattleMgr::GetVictoryCount());
    return stars < rolls.size() ? rolls[stars] : 0;
}

}  // namespace

// Friendly battles, and replays of friendly challenges, are fought for ordinary loot even when the
// battle is marked as a war.
bool BattleSession::HasWarLoot() {
    return BattleMgr::IsWorldWar() && !Main::IsInFriendlyBattle() && !Main::IsInFriendlyChallengeReplay();
}

void BattleSession::DistributeLoot() {
    BattleState& battle = BattleMgr::State();
    const PlayerModel& defender = *BattleMgr::GetDefenderModel();
    for (const LootCategory& category : LOOT_CATEGORIES) DistributeCategory(category);
    if (GlobalVars::STOREHOUSE_ENABLED && !HasWarLoot()) DistributeTradeGoods(battle, defender);
    if (GlobalVars::worldWarEnabled) OfferWarLootContainers(defender);
    for (const BattleMgr::EntityRef& container : TagQuery::All(TagEnum::road_loot_container))
        container->InitLoot(nullptr);

    // GetResource sums what the buildings now offer, so this must stay below all the steps that
    // hand out loot.
    battle.m_startingGold = BattleMgr::GetResource(TagEnum::GOLD);
    battle.m_startingFood = BattleMgr::GetResource(TagEnum::FOOD);
    battle.m_startingOil = BattleMgr::GetResource(TagEnum::OIL);
    battle.m_goldCap = BattleMgr::GetMaxResource(TagEnum::GOLD);
    battle.m_foodCap = BattleMgr::GetMaxResource(TagEnum::FOOD);
    battle.m_oilCap = BattleMgr::GetMaxResource(TagEnum::OIL);
    // This is the defender's whole stock of a good, not the number placed in containers.
    for (const auto& good : Main::gameConfig().collectibles)
        battle.m_startingTradeGoods.Set(good->tag, defender.GetTotalStat(good->tag));
    if (IsLogging()) LogStartingResources(battle);
}

BattleMgr::Counts BattleSession::RemainingMapResources() {
    BattleMgr::Counts remaining;
    for (const TagEnum resource : {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL})
        remaining.Set(resource, BattleMgr::GetResource(resource));
    remaining.Set(TagEnum::STARS, BattleMgr::GetVictoryCount());
    for (const auto& good : Main::gameConfig().collectibles)
        remaining.Set(good->tag, BattleMgr::GetResource(good->tag));
    return remaining;
}

int32_t BattleMgr::GetResource(TagEnum resource) {
    // A resource without storages is answered from the defender's own stats, or with 0 while there
    // is no defender.
    if (Util::GetStorageTag(resource) == TagEnum::NULL_TAG)
        return GetDefenderModel() ? AsLootAmount(GetDefenderModel()->GetTotalStat(resource)) : 0;
    // The sum is kept in 64 bits, so that many full buildings can't overflow it before
    // AsLootAmount cuts it.
    int64_t sum = 0;
    for (const EntityRef& building : TagQuery::All(TagEnum::attack_lootable))
        sum += int64_t{building->GetAvailableBattleResources(resource)} +
               building->GetAvailableBattleRoadResources(resource);
    // A war container that is also tagged as lootable was counted in the loop above, and mustn't
    // be counted twice.
    for (const EntityRef& container : TagQuery::All(TagEnum::world_war_loot_container))
        if (!container->HasTag(TagEnum::attack_lootable)) sum += container->GetAvailableBattleResources(resource);
    return AsLootAmount(sum);
}

int32_t BattleMgr::GetMaxResource(TagEnum resource) {
    const TagEnum storages = Util::GetStorageTag(resource);
    // A resource without storages has no maximum to sum, and 0 is returned for it.
    if (storages == TagEnum::NULL_TAG) return 0;
    int64_t sum = 0;
    for (const TagEnum tag : {storages, TagEnum::world_war_loot_container})
        for (const EntityRef& building : TagQuery::All(tag)) sum += building->GetMaxResource(resource);
    return AsLootAmount(sum);
}

int32_t BattleMgr::GetStartingGold() {
    return State().m_startingGold;
}

int32_t BattleMgr::GetStartingFood() {
    return State().m_startingFood;
}

int32_t BattleMgr::GetStartingOil() {
    return State().m_startingOil;
}

int32_t BattleMgr::GetGoldCap() {
    return State().m_goldCap;
}

int32_t BattleMgr::GetFoodCap() {
    return State().m_foodCap;
}

int32_t BattleMgr::GetOilCap() {
    return State().m_oilCap;
}

const std::vector<TagEnum>& BattleMgr::GetAvailableTradeGoods() {
    return State().m_availableTradeGoods;
}

void BattleMgr::OnCollectibleLooted(TagEnum good) {
    ++State().m_lootedCollectibles.GetOrAdd(good);
}

const BattleMgr::Counts& BattleMgr::GetLootedCollectibles() {
    return State().m_lootedCollectibles;
}

BattleMgr::TagAmount BattleMgr::GetBonusCollectible() {
    return State().m_bonusCollectible;
}

BattleMgr::TagAmount BattleMgr::GetBonusCoalitionCollectible() {
    return State().m_bonusCoalitionCollectible;
}

BattleMgr::TagAmount BattleMgr::GetOrvaneBonusNationCollectible() {
    // Without a history record there is no such bonus, and the result is an empty pair.
    const auto& record = Replay_Attack_History_Data();
    return record ? record->orvaneNatTradeGood : TagAmount();
}

BattleMgr::TagAmount BattleMgr::GetNationCollectibles() {
    // Without an active embassy there is nothing to bring home, however many stars were won. With
    // one, the stars choose the count and the defender's nation the kind.
    const int32_t count = Util::HasActiveEmbassy() ? RollForStars(State().m_nationalTradeGoodChance) : 0;
    if (count < 1) return {};
    return {Collectible::GetCombatNationalTradeGoodType(GetDefenderModel()->GetNation()), count};
}

int32_t BattleMgr::GetMysteriousFragments() {
    return RollForStars(State().m_mysteriousFragmentChance);
}

// What an answer brings after the fighting is owed by the server (GetReceivedGoods).
void BattleMgr::OnDefenderEntityUpdated(const JsonValue& reply, int32_t blobKey) {
    // Once the battle is finished the defender counts as null here, which leads to the early
    // return, so a late answer hands out nothing.
    const PlayerModel* defender = GlobalVars::battlePhase < BattlePhase::Finished ? GetDefenderModel() : nullptr;
    const TagEnum good =
        defender ? Collectible::GetCombatNationalTradeGoodType(defender->GetNation()) : TagEnum::NULL_TAG;
    if (good == TagEnum::NULL_TAG) return;  // a young city has no nation yet
    for (const JsonValue& key : reply["orvaneMessages"].Items()) {
        // A reply can name several keys. A good is given for each entry equal to this blobKey, and
        // the tally keeps step with what was given.
        if (key != JsonValue(blobKey)) continue;
        Collectible::GiveCollectible(good, {.showMessage = false});
        ++State().m_foundTradeGoods;
    }
}

JsonValue BattleSession::GetReceivedGoods() {
    const BattleState& battle = BattleMgr::State();
    const TagEnum good = Collectible::GetCombatNationalTradeGoodType(BattleMgr::GetDefenderModel()->GetNation());
    // The good is an empty text when the nation has none. isRolled tells that the list of chances
    // is there, not that it brought anything.
    return JsonValue::MakeMap({{"good", good == TagEnum::NULL_TAG ? std::string() : ToText(good)},
                               {"isRolled", !battle.m_nationalTradeGoodChance.empty()},
                               {"found", battle.m_foundTradeGoods}});
}

// Only in what the result shows. The record of the loot is corrected on the way home.
void BattleSession::LeaveLoot(TagEnum resource, int32_t amount) {
    PlayerModel& attacker = *BattleMgr::GetAttackerModel();
    const double shown = attacker.GetResourceLooted(resource);
    // The stored amount is lowered in the same proportion as the shown one. With 100 stored, 150
    // shown and 50 left behind, it becomes 67, which is 100 * 100 / 150 rounded up. Leaving more
    // than is shown gives 0, and a shown amount of 0 is skipped, since it would be the divisor.
    for (const auto& [stat, looted] : {std::pair(TagEnum::GOLD, &attacker.m_goldLooted),
                                       {TagEnum::FOOD, &attacker.m_foodLooted},
                                       {TagEnum::OIL, &attacker.m_oilLooted}})
        if (stat == resource && shown > 0)
            *looted = static_cast<int32_t>(std::ceil(*looted * std::max(0.0, shown - amount) / shown));
    BattleMgr::Counts& goods = BattleMgr::State().m_lootedCollectibles;
    // A resource that isn't among the looted goods is not found and changes nothing. A count that
    // falls below 1 is removed, so that no empty entry stays in the list.
    if (int32_t* count = goods.Find(resource); count && (*count -= amount) < 1) goods.Remove(resource);
}

}  // namespace game
