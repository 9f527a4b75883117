/*
 * Works out what the city could build, upgrade or clear, and what it can afford without spoiling
 * its savings; it only reads the game's state. FindGoal prices the next age from the town hall,
 * and FindPlans gathers new buildings, forests and upgrades and sorts them by Rank. CanPay then
 * weighs one plan against the stock, the free citizens and the goal. The land price in the goal
 * isn't set by FindGoal: it stays 0 until a caller fills it in.
 */
#include "client/scenarios/CityPlans.h"

#include <fmt/format.h>

#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/land/ExpansionHelper.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/MarketRules.h"
#include "world/production/HarvestHelper.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/UpgradeHelper.h"

namespace client {
namespace {

using game::EntityController;
using game::TagEnum;
namespace Main = game::Main;

constexpr TagEnum RESOURCES[] = {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL};

int Stock(TagEnum resource) {
    return Main::pm()->GetTotalStat(resource);
}

EntityController* TownHall() {
    return game::TagQuery::First(TagEnum::town_hall).Get();
}

bool IsStorage(TagEnum kind) {
    return kind == TagEnum::gold_mine || kind == TagEnum::food_storage || kind == TagEnum::oil_storage;
}

// Walls, roads and the like are bought by the piece, and no age needs them.
bool IsBuiltInLines(TagEnum kind) {
    return kind == TagEnum::wall || kind == TagEnum::road || kind == TagEnum::gate_base;
}

// Whether the age allows it, whatever the price.
bool MayClear(const game::ExpansionHelper& forest) {
    // Forests still being cleared count as well, or several begun together could pass the limit.
    // With a limit of 5, 3 purchased and 1 in work, one more is allowed; with 2 in work it isn't.
    return Main::pm()->GetTotalStat(TagEnum::EXPANSIONS_PURCHASED) + forest.GetNumExpansionsBeingCleared() <
           forest.GetAgeLimit(Main::pm()->GetAge());
}

// Buildings that earn or store come first, then cheap ones, because each level brings experience. Forests are cleared
// from the middle outwards.
double Rank(const Plan& plan) {
    // The lowest rank comes first, and 0 puts the next age at the head of the list.
    if (plan.kind == TagEnum::town_hall) return 0;
    // A forest for 500 at distance 12 ranks 62, so among equally priced ones the nearest to the
    // middle wins.
    if (plan.IsForest()) return plan.price.amount * 0.1 + plan.what->isobody->position().Length();
    const auto* config = game::EntityConfig::Get(plan.kind);
    const bool earns = (config && config->harvestHelperConfig) || plan.kind == TagEnum::house || IsStorage(plan.kind);
    // Oil weighs fifty times as much as other resources. A house for 1000 gold ranks 300 and so
    // precedes a plain building for 400, while one for 100 oil ranks 5000 if it doesn't earn.
    return plan.price.amount * (plan.price.resource == TagEnum::OIL ? 50.0 : 1) * (earns ? 0.3 : 1);
}

}  // namespace

std::string Plan::Text() const {
    const std::string text = fmt::format("{} {}", game::Tag::GetStringFromTag(kind), level);
    // Plans for forests carry the same level 1, so the id is needed to tell them apart.
    return IsForest() ? fmt::format("{} of {}", text, what->uniqueId()) : text;
}

bool Plan::IsForest() const {
    return what && what->Has<game::ExpansionHelper>();
}

Goal FindGoal() {
    Goal goal;
    const EntityController* hall = TownHall();
    const auto* levels = hall ? hall->Get<game::UpgradeHelper>() : nullptr;
    // Without a next age to save for, the empty goal is returned. Its isNear is false, so CanPay
    // holds nothing back for an age.
    if (!levels || levels->IsUpgrading() || !levels->HasNextUpgradeLevel()) return goal;
    goal.isNear = Main::pm()->GetPlayerLevel() >= game::GlobalVars::AgeLevelReqs(Main::pm()->GetAge() + 1);
    goal.price = {levels->GetUpgradeType(), levels->GetUpgradeAmount(), levels->NumCitizensConsumed()};
    // True if even full storages couldn't hold the price; saving alone would then never reach it.
    goal.needsRoom = Main::pm()->GetTotalMaxStat(goal.price.resource) < goal.price.amount;
    return goal;
}

bool CanPay(const Plan& plan, const Goal& goal) {
    // Stock and citizens are hard limits that come before any saving, and they hold for the town
    // hall too.
    if (Stock(plan.price.resource) < plan.price.amount) return false;
    if (game::CitizenManager::GetNumCitizensAvailable() < plan.price.citizens) return false;
    const bool isGoal = plan.what && plan.what->entityId == TagEnum::town_hall;
    if (isGoal) return goal.isNear;
    // Saving for land makes sense only if the storages can hold its price; otherwise it would
    // block this resource for good.
    const bool savesForLand = plan.price.resource == goal.land.resource &&
                              goal.land.amount <= Main::pm()->GetTotalMaxStat(goal.land.resource);
    // A wanted forest passes before the savings are tested, as it is what they are for.
    if (plan.IsForest() && goal.land.amount > 0) return true;
    // With 1000 in stock and land at 800, a plan for 300 is refused because 700 would remain. A
    // land price of 0 refuses nothing, since the stock covers the plan.
    if (savesForLand && Stock(plan.price.resource) - plan.price.amount < goal.land.amount) return false;
    // Before the age is near there is nothing to save for. If its price doesn't fit, storages are
    // let through because they make the room.
    if (!goal.isNear || (goal.needsRoom && IsStorage(plan.kind))) return true;
    // Less than a hundredth of the goal's price is too little to matter: for a goal of 10000, 60
    // passes and 100 doesn't. The factor is a double because an int would overflow above some 21
    // million.
    if (plan.price.amount * 100.0 < goal.price.amount) return true;
    const bool isDue = Stock(goal.price.resource) >= goal.price.amount;  // only citizens are missing
    // Once the price is in stock, other work waits, so that it doesn't take the citizens. Until
    // then a plan may use another resource, or the same one if the storages are too small for the
    // goal anyway.
    return !isDue && (plan.price.resource != goal.price.resource || goal.needsRoom);
}

std::vector<Plan> FindPlans() {
    std::vector<Plan> plans;
    for (const auto& item : Main::gameConfig().marketItems) {
        const auto& levels = game::UpgradeConfigsOf(item->tag);
        const bool isOffered = item->purchaseType == "upgradeable_building" && item->category != "citizens";
        // Level 1 is read from levels[1] below, so an item with fewer than two entries must be
        // left out here.
        if (!isOffered || IsBuiltInLines(item->tag) || levels.size() < 2) continue;
        const auto stock = game::MarketRules::CountStock(item->tag);
        if (stock.IsFull() || !game::MarketRules::IsUnlocked(*item) || levels[1].persistentCostDeltas.empty()) continue;
        // Only the first cost of level 1 is taken, as a Price holds one resource.
        const auto& cost = levels[1].persistentCostDeltas.front();
        const auto price =
            game::MarketRules::GetPrice(*item, game::EntityConfig::Get(item->tag), {cost.tag, cost.GetAmount()}, stock);
        // The category is kept because BuildNear opens the market's page by it. The plans below
        // leave it empty, since they act on an entity that stands already.
        plans.push_back({item->tag, item->category, {}, 1, {price.resource, price.amount, levels[1].numCitizens}});
    }
    for (const auto& reference : Main::Context().entitiesInSimulation) {
        EntityController* entity = reference.Get();
        const auto* forest = entity ? entity->Get<game::ExpansionHelper>() : nullptr;
        // A forest beyond the age's limit is left out altogether, unlike one that is merely too
        // expensive, which stays in the list.
        if (forest && !forest->IsBeingCleared() && MayClear(*forest))
            plans.push_back(
                {entity->entityId,
                 "",
                 engine::Ref(entity),
                 1,
                 {forest->GetRampingCostType(), forest->GetRampingCostAmount(), forest->NumCitizensConsumed()}});
        const auto* levels = entity ? entity->Get<game::UpgradeHelper>() : nullptr;
        if (!levels || IsBuiltInLines(entity->entityId) || levels->IsUpgrading() || !levels->HasNextUpgradeLevel() ||
            levels->AtMaxUpgrades() || entity->HasTag(TagEnum::citizen_home) || entity->IsWonder())
            continue;
        // The target is the level after the present one; Upgrade compares the entity with it to
        // see whether the work took effect. The town hall comes through here as well.
        plans.push_back({entity->entityId,
                         "",
                         engine::Ref(entity),
                         entity->GetLevel() + 1,
                         {levels->GetUpgradeType(), levels->GetUpgradeAmount(), levels->NumCitizensConsumed()}});
    }
    // Stable, so plans of equal rank keep the order in which they were found, new buildings before
    // entities, and the same city gives the same list.
    std::ranges::stable_sort(plans, {}, Rank);
    return plans;
}

std::string DescribeCity(const std::vector<Plan>& plans) {
    std::string text = fmt::format("level {}, {} citizens free,", Main::pm()->GetPlayerLevel(),
                                   game::CitizenManager::GetNumCitizensAvailable());
    for (const TagEnum resource : RESOURCES)
        text += fmt::format(" {} of {} {},", Stock(resource), Main::pm()->GetTotalMaxStat(resource),
                            game::Tag::GetStringFromTag(resource));
    // Names the five most wanted plans at most, relying on the order from FindPlans; with fewer
    // plans the loop ends earlier.
    for (size_t i = 0; i < std::min<size_t>(plans.size(), 5); ++i)
        text += fmt::format(" {} for {}", plans[i].Text(), plans[i].price.amount);
    return text;
}

}  // namespace client
