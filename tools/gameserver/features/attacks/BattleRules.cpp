/*
 * Turns the game's battle configuration into limits on loot, treaties and rewards. Get() reads the
 * battle XML and the global settings once, and the other methods only calculate from those tables.
 * Ages count from 1 and the tables from 0, hence the "age - 1"; ValueAt brings a place outside a
 * table back to its nearest end.
 */
#include "features/attacks/BattleRules.h"

#include <algorithm>
#include <cmath>
#include <pugixml.hpp>

#include "Service.h"
#include "config/settings/GlobalVars.h"
#include "features/GlobalSettings.h"

namespace gameserver {
namespace {

constexpr double HOUR_SECONDS = 3600;

// In {10, 20, 30}, place 5 gives 30 and place -1 gives 10. An empty table gives 0, so a missing
// cap means no loot.
double ValueAt(const std::vector<double>& values, int64_t place) {
    return values.empty()
               ? 0
               : values[static_cast<size_t>(std::clamp<int64_t>(place, 0, static_cast<int64_t>(values.size()) - 1))];
}

// Each upgrade adds to what the levels before it have brought.
BattleRules::Generator ReadGenerator(pugi::xml_node entity) {
    // The helper's attributes hold the names of the stats, and the upgrades' deltas are then
    // looked up by these names.
    const pugi::xml_node harvest = entity.select_node(".//harvestHelper").node();
    const auto sum = [&entity](const char* stat) {
        std::vector<double> values;
        for (const pugi::xpath_node upgrade : entity.select_nodes(".//upgrade")) {
            const pugi::xml_node deltas = upgrade.node().child("nonPersistentItemDeltas");
            // An upgrade without this stat adds 0 but still gets its entry, so places keep
            // matching levels: 100, none, 50 become 100, 100, 150.
            const double more = deltas.find_child_by_attribute("delta", "name", stat).attribute("amount").as_double();
            values.push_back(more + (values.empty() ? 0 : values.back()));
        }
        return values;
    };
    return {sum(harvest.attribute("resourceRate").value()), sum(harvest.attribute("maxResource").value())};
}

BattleRules ReadBattleRules() {
    pugi::xml_document xml;
    xml.load_buffer(BattleXml().data(), BattleXml().size());
    BattleRules rules;
    rules.goldAndFood = {GlobalSettings::Table("townhallProtectionByLevel"),
                         GlobalSettings::Table("resourceCapThatCanBeStolen"),
                         GlobalSettings::Table("townhallDeltaCoefficient")};
    rules.oil = {GlobalSettings::Table("oilTownhallProtectionByLevel"), GlobalSettings::Table("oilCapThatCanBeStolen"),
                 GlobalSettings::Table("oilTownhallDeltaCoefficient")};
    // The game has a value of its own for a greater lead than the tables list.
    constexpr int32_t BEYOND_TABLE = 1000;
    // Must follow the filling of the tables, as it becomes the last entry. If a table lists leads
    // of 0 to 3, this is place 4, and a lead of 6 is clamped to it.
    rules.goldAndFood.lead.push_back(game::GlobalVars::townhallDeltaCoefficient(BEYOND_TABLE));
    rules.oil.lead.push_back(game::GlobalVars::GetOilTownhallDeltaCoefficient(BEYOND_TABLE));
    // The setting is the protected part: 0.9 leaves a share of 0.1.
    rules.tradeGoodShare = 1 - GlobalSettings::Decimal("trade_good_loot_protection");
    rules.longestRest =
        std::max(GlobalSettings::Number("generalCooldownOffense"), GlobalSettings::Number("generalCooldownDefense"));
    rules.largestRefund = GlobalSettings::Number("MAX_COST_DISCOUNT");
    for (const pugi::xml_node tier : GlobalSettings::Find("defenseRewards").children("config"))
        rules.defenceRewards.emplace_back(tier.attribute("tier").as_llong(), tier.attribute("value").as_llong());
    // The order of the names counts: ShortestTreaty takes the first and TreatySeconds picks by
    // place. Lengths are in hours, so 0.5 becomes 1800.
    for (size_t i = 0; const char* treaty : {"treaty_battle_minor", "treaty_battle_medium", "treaty_battle_major"})
        rules.treaties[i++] = static_cast<int64_t>(HOUR_SECONDS * xml.child("battle")
                                                                      .child("peaceTreaties")
                                                                      .find_child_by_attribute("id", treaty)
                                                                      .attribute("length")
                                                                      .as_double());
    for (const pugi::xpath_node found : xml.select_nodes("//entity[.//harvestHelper]"))
        rules.generators[found.node().attribute("id").value()] = ReadGenerator(found.node());
    // The attribute may stand at any depth within the entity; the first one found counts.
    for (const pugi::xpath_node found : xml.select_nodes("//entity[.//@maxDefenseUses]"))
        rules.defenceUses[found.node().attribute("id").value()] =
            found.node().select_node(".//@maxDefenseUses").attribute().as_llong();
    return rules;
}

}  // namespace

// Read at the first call and kept until the server ends, so later changes of the settings have no
// effect here.
const BattleRules& BattleRules::Get() {
    static const BattleRules s_rules = ReadBattleRules();
    return s_rules;
}

int64_t BattleRules::LootOf(std::string_view stat, int64_t stored, int64_t age, int64_t attackersAge) const {
    const Resource& resource = Of(stat);
    // An attacker of a lower age counts as a lead of 0. With a share of 0.2, a factor of 0.5 and
    // 1001 stored, 100.1 is rounded up to 101, unless the cap is lower.
    const double share =
        ValueAt(resource.share, age - 1) * ValueAt(resource.lead, std::max<int64_t>(0, attackersAge - age));
    return static_cast<int64_t>(
        std::ceil(std::min(share * static_cast<double>(stored), ValueAt(resource.caps, age - 1))));
}

int64_t BattleRules::TradeGoodsOf(int64_t stored, int64_t age, int64_t attackersAge) const {
    const double share = tradeGoodShare * ValueAt(goldAndFood.lead, std::max<int64_t>(0, attackersAge - age));
    // Rounds down, but gives at least one if there is any: at a share of 0.05, 110 give 5, and 10
    // still give 1.
    return stored < 1 ? 0 : std::max<int64_t>(1, static_cast<int64_t>(share * static_cast<double>(stored)));
}

int64_t BattleRules::LeastLeftIn(std::string_view kind, int64_t level, int64_t stored, double hours) const {
    auto held = static_cast<double>(stored);
    // Production fills up to the capacity, but a store already above it isn't cut. With 100
    // stored, 20 an hour for 3 hours and a capacity of 150, 150 are held and 74 must remain. An
    // unknown kind counts only what is stored.
    if (const auto found = generators.find(kind); found != generators.end())
        held = std::min(held + ValueAt(found->second.rate, level) * std::max(0.0, hours),
                        std::max(held, ValueAt(found->second.capacity, level)));
    return static_cast<int64_t>(std::max(0.0, held / 2 - 1));  // shares are rounded up
}

int64_t BattleRules::MostLootAt(std::string_view stat, int64_t age) const {
    // From stores, generators and roads, each up to the cap, with bonuses that can double it.
    constexpr double SOURCES = 3, BONUSES = 2;
    // A cap of 1000 gives 6000.
    return static_cast<int64_t>(SOURCES * BONUSES * ValueAt(Of(stat).caps, age - 1));
}

int64_t BattleRules::DefenceReward(int64_t troopsDestroyed) const {
    int64_t reward = 0;
    // Takes the largest amount of all tiers passed, so their order doesn't matter. A tier of 20
    // needs 21 troops.
    for (const auto& [tier, amount] : defenceRewards)
        if (troopsDestroyed > tier) reward = std::max(reward, amount);
    return reward;
}

int64_t BattleRules::TreatySeconds(const game::JsonValue& record) const {
    const int64_t stars = record["stars"].ToLong(), damage = record["damage"].ToLong();
    // Stars or damage alone are enough, and the worst case is tested first: one star with 60
    // damage brings the middle treaty.
    if (stars < 1) return 0;
    // Five stars are only for a city in ruins, and three for half of one.
    return damage >= 100 || stars >= 5 ? treaties[2] : damage >= 50 || stars >= 3 ? treaties[1] : treaties[0];
}

}  // namespace gameserver
