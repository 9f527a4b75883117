/*
 * Reads the land expansion settings from BXml nodes into plain structs and answers price questions
 * from the configuration in use. ExpansionsConfig::GetByXml fills the outer struct and calls the
 * other readers for its nested lists. The static price lookups don't use an instance: they go
 * through Main::gameConfig(), whose expansions may be missing, and then find no prices. Prices and
 * tiers are looked up by their number, not by their place in the list.
 */
#include "world/land/ExpansionsConfig.h"

#include <algorithm>
#include <span>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/CitySettings.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "core/text/Decimals.h"

namespace game {

namespace {

// The span points into the loaded configuration, as do the pointers found through it, so neither
// may be kept longer than that configuration lives.
std::span<const ExpansionCost> ExpansionCostsInUse() {
    const auto& expansions = Main::gameConfig().expansions;
    return expansions ? expansions->rampingCosts : std::span<const ExpansionCost>();
}

const ExpansionCost* FindExpansionCost(int64_t number) {
    const auto costs = ExpansionCostsInUse();
    const auto found = std::ranges::find(costs, number, &ExpansionCost::number);
    return found == costs.end() ? nullptr : &*found;
}

std::vector<int32_t> ReadExpansionLimits(const BXmlNodeIterator& limits) {
    // Ages the XML doesn't list keep a limit of 0. The max stops a negative NUM_AGES from turning
    // into a huge size_t.
    std::vector<int32_t> amounts(static_cast<size_t>(std::max(GlobalVars::NUM_AGES, 0)));
    for (const BXmlNode& limit : limits) {
        const int32_t age = Util::BXmlInt(limit, "age", 0);
        // Ages count from 1, slots from 0: age 3 fills slot 2. A missing age reads as 0 and ends
        // up in the log.
        if (age >= 1 && age <= std::ssize(amounts))
            amounts[static_cast<size_t>(age - 1)] = Util::BXmlInt(limit, "amount", 0);
        else
            DBG::Log("The expansions have a limit for age {0}; expected 1 to {1}.", DBG::ERROR, DBG::World, age,
                     amounts.size());
    }
    return amounts;
}

}  // namespace

ExpansionCost ExpansionCost::GetByXml(const BXmlNode& node) {
    ExpansionCost cost;
    cost.number = Util::BXmlInt(node, "number", 0);
    cost.resource = Util::BXmlTagEnumNoEdit(node, "costType");
    cost.amount = Util::BXmlInt(node, "costAmount", 0);
    // Falls back on the amount, which must be read first: a costAmount of 500 alone gives 500 for
    // both.
    cost.originalAmount = Util::BXmlInt(node, "originalCostAmount", cost.amount);
    cost.time = CutToHundredths(Util::BXmlFloat(node, "time", 0));
    return cost;
}

std::vector<ExpansionCost> ExpansionCost::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<ExpansionCost>(nodes);
}

ExpansionClearConfig ExpansionClearConfig::GetByXml(const BXmlNode& node) {
    ExpansionClearConfig clear;
    clear.number = Util::BXmlInt(node, "name", 0);
    const BXmlNode group = node.FindChild("group");
    for (const BXmlNode& object : group.FindChildren("object"))
        clear.objectsSpawned.push_back(Util::BXmlTagEnumNoEdit(object, "name"));
    for (const BXmlNode& reward : group.FindChildren("resource"))
        clear.rewards.push_back(
            DeltaConfig::Get(Util::BXmlTagEnumNoEdit(reward, "name"), Util::BXmlInt(reward, "amount", 0)));
    return clear;
}

std::vector<ExpansionClearConfig> ExpansionClearConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<ExpansionClearConfig>(nodes);
}

ExpansionsConfig ExpansionsConfig::GetByXml(const BXmlNode& node) {
    ExpansionsConfig config;
    config.citizenCost = Util::BXmlInt(node, "citizenCost", 0);
    config.overrideNumCitizens = Util::BXmlInt(node, "overrideNumCitizens", config.citizenCost);
    config.timeScale = CutToThousandths(Util::BXmlDouble(node, "timeScale", 1));
    config.ageLimits = ReadExpansionLimits(node.FindChild("ageLimits").FindChildren("limit"));
    config.rampingCosts = ExpansionCost::GetManyByXml(node.FindChild("rampingCosts").FindChildren("cost"));
    config.expansionClears = ExpansionClearConfig::GetManyByXml(node.FindChild("spawnGroups").FindChildren("tier"));
    return config;
}

const ExpansionClearConfig* ExpansionsConfig::GetExpansionClear(int32_t tier) const {
    const auto found = std::ranges::find(expansionClears, tier, &ExpansionClearConfig::number);
    return found == expansionClears.end() ? nullptr : &*found;
}

int32_t ExpansionsConfig::GetNumRampingCosts() {
    return static_cast<int32_t>(ExpansionCostsInUse().size());
}

ExpansionCost ExpansionsConfig::GetRampingCost(int32_t expansionNum) {
    // With 0 expansions bought, this asks for price number 1. Adding in 64 bits keeps the largest
    // int32_t from overflowing.
    const ExpansionCost* cost = FindExpansionCost(int64_t{expansionNum} + 1);
    return cost ? *cost : GetMaxRampingCost();
}

// A gap in the numbering falls back on the last entry: land must not become free.
ExpansionCost ExpansionsConfig::GetMaxRampingCost() {
    // With prices numbered 1, 2 and 4 the count is 3, which no entry has, so the last entry,
    // number 4, is returned.
    if (const ExpansionCost* cost = FindExpansionCost(GetNumRampingCosts())) return *cost;
    return ExpansionCostsInUse().empty() ? ExpansionCost() : ExpansionCostsInUse().back();
}

}  // namespace game
