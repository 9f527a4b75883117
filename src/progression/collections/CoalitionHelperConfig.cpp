/*
 * Reads a coalition's levels from XML and answers questions about their effects, troops and
 * research costs. The constructor fills one slot per level, and the getters reach it through At,
 * which accepts any number. Time and amount are worked out on each call from the home player's
 * current bonuses, so results can change while the config stays the same.
 */
#include "progression/collections/CoalitionHelperConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperTypes.h"
#include "world/upgrades/DeltaConfig.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game {

namespace {

// Without a home player there is no bonus, and the configured costs apply.
int32_t CoalitionResearchBonus(TagEnum stat) {
    return Main::pm() ? Main::pm()->GetTotalStat(stat) : 0;
}

}  // namespace

CoalitionTroopConfig CoalitionTroopConfig::GetByXml(const BXmlNode& node) {
    return {Util::BXmlTagEnumNoEdit(node, "type"), Util::BXmlInt(node, "amount", 0), Util::BXmlInt(node, "level", 0)};
}

std::vector<CoalitionTroopConfig> CoalitionTroopConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<CoalitionTroopConfig>(nodes);
}

CoalitionHelperConfig::CoalitionHelperConfig(const BXmlNode& node)
    : offensiveSpellKey(Util::BXmlTagEnumNoEdit(node, "offensiveSpellKey")) {
    // The size is set first because GetMaxLevel depends on it. Three nodes allow levels 1 to 3 in
    // any order; a level 4 among them is logged and skipped, and the slot left over keeps its
    // defaults.
    m_levels.resize(static_cast<size_t>(node.FindChildren("config").Count()));
    for (const BXmlNode& config : node.FindChildren("config")) {
        const int32_t level = Util::BXmlInt(config, "level", 0);
        if (level < 1 || level > GetMaxLevel()) {
            DBG::Log("A coalition has a level {0}; expected 1 to {1}.", DBG::ERROR, DBG::World, level, GetMaxLevel());
            continue;
        }
        m_levels[static_cast<size_t>(level - 1)] = ReadLevel(config);
        // This reads the level back through At, so it must follow the assignment above.
        for (const CoalitionTroopConfig& troop : GetCoalitionTroops(level))
            if (std::ranges::count(coalitionTroopTypes, troop.type) == 0) coalitionTroopTypes.push_back(troop.type);
    }
}

CoalitionHelperConfig::Level CoalitionHelperConfig::ReadLevel(const BXmlNode& node) {
    Level level;
    level.xp = Util::BXmlInt(node, "xp", 0);
    level.resourceKey = Util::BXmlTagEnumNoEdit(node, "resourceKey");
    level.amount = Util::BXmlInt(node, "amount", 0);
    // Without an original amount the configured one stands in, so the config alone yields no
    // discount.
    level.originalAmount = Util::BXmlInt(node, "originalAmount", level.amount);
    level.time = Util::BXmlFloat(node, "researchTime", 0);
    level.timeScale = Util::BXmlFloat(node, "researchTimeScale", 1);
    level.effects = BoostEffectConfig::GetManyByXml(node.FindChildren("effect"));
    level.troops = CoalitionTroopConfig::GetManyByXml(node.FindChildren("coalitionTroop"));
    return level;
}

const CoalitionHelperConfig* CoalitionHelperConfig::Get(TagEnum coalition) {
    const EntityConfig* definition = EntityConfig::Get(coalition);
    return definition ? definition->coalitionHelperConfig.Get() : nullptr;
}

const CoalitionHelperConfig::Level& CoalitionHelperConfig::At(int32_t level) const {
    // It is static so that the returned reference outlives the call.
    static const Level none;
    return level >= 1 && level <= GetMaxLevel() ? m_levels[static_cast<size_t>(level - 1)] : none;
}

CoalitionTroopConfig CoalitionHelperConfig::FirstTroop(int32_t level) const {
    return At(level).troops.empty() ? CoalitionTroopConfig() : At(level).troops.front();
}

double CoalitionHelperConfig::GetResearchTime(int32_t level) const {
    // A bonus of 20 turns 3600 seconds into 2880; one above 100 would go negative and is held at
    // 0.
    const double percent = 100.0 - CoalitionResearchBonus(TagEnum::TECH_ARMORY_RESEARCH_TIME_BONUS);
    return std::max(0.0, percent / 100.0 * At(level).time);
}

int32_t CoalitionHelperConfig::GetResearchResourceAmount(int32_t level) const {
    const Level& research = At(level);
    int64_t amount = research.amount;
    // The flat reduction applies to food and gold only and comes before the percentage: 1000 less
    // 200 leaves 800, and the percentage is then taken from 800.
    if (research.resourceKey == TagEnum::FOOD || research.resourceKey == TagEnum::GOLD)
        amount = std::max<int64_t>(amount - CoalitionResearchBonus(TagEnum::military_funding_coalitions), 0);
    const auto discount = static_cast<float>(CoalitionResearchBonus(TagEnum::TECH_COALITION_UPGRADE_COST_BONUS));
    return Util::ModifyByPercent(static_cast<float>(amount), -discount);
}

int32_t CoalitionHelperConfig::GetResearchPercentDiscount(int32_t level) const {
    // The player's bonuses are already in this amount, so the percentage covers them as well as
    // any reduction in the config.
    DeltaConfig cost = DeltaConfig::Get(GetResearchResourceKey(level), GetResearchResourceAmount(level));
    cost.originalAmount = GetOriginalResearchResourceAmount(level);
    return cost.GetAmountPercentDiscount();
}

REGISTER_HELPER_CONFIG(CoalitionHelperConfig);

}  // namespace game
