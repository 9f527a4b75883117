/*
 * Reads the prices and multipliers of contributions and the prices of speedup help from XML, and
 * computes with them. The GetManyByXml methods keep the order of the nodes, except for the speedup
 * prices, which are placed by resource. For a roll, GetModifiers shifts the configured weights and
 * Pick walks through them, with SumWeights as the bound for the number rolled.
 */
#include "social/laws/LawConstants.h"

#include <algorithm>
#include <limits>

#include "config/bxml/UtilBXml.h"
#include "core/log/DBG.h"
#include "engine/Math.h"

namespace game {
namespace {

constexpr size_t PAID_RESOURCES = 3;  // food, gold and oil

uint16_t ReadLawCostAmount(const BXmlNode& node, bool isPercentage) {
    if (!isPercentage) return Util::BXmlUshort(node, "amount", 0);
    // The price is kept in hundredths of a percent: 1.25 becomes 125. Rounding keeps a float
    // product just below a whole number from losing a hundredth.
    const float amount = Util::BXmlFloat(node, "amount", 0) * 100.0f;
    const int32_t hundredths = engine::RoundHalfEven(double{amount});
    if (hundredths < 0 || hundredths > std::numeric_limits<uint16_t>::max())
        DBG::Log("A law's price of {0} percent is too large", DBG::ERROR, DBG::World, amount / 100);
    return static_cast<uint16_t>(hundredths);
}

}  // namespace

ContributionCostConfig ContributionCostConfig::GetByXml(const BXmlNode& node) {
    ContributionCostConfig cost;
    // Read before the amounts, because it decides the unit of the base price and of each override
    // alike.
    const bool isPercentage = Util::BXmlBool(node, "isPercentage", false);
    cost.ContributionNum = Util::BXmlUshort(node, "contributionNum", 0);
    cost.Amount = ReadLawCostAmount(node, isPercentage);
    for (const BXmlNode& child : node.FindChildren("overrideCost")) {
        const auto resource = static_cast<size_t>(Util::BXmlEnum(child, "resource", ResourceEnum::NONE));
        if (resource < PAID_RESOURCES)
            cost.m_overrideAmounts[resource] = ReadLawCostAmount(child, isPercentage);
        else if (resource != static_cast<size_t>(ResourceEnum::NONE))
            DBG::Log("A law's price can't be overridden for {0}", DBG::ERROR, DBG::World,
                     child.FindAttributeValue("resource"));
    }
    cost.IsGemCost = Util::BXmlString(node, "type", "") == "GEMS";
    return cost;
}

std::vector<ContributionCostConfig> ContributionCostConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<ContributionCostConfig> costs;
    for (const BXmlNode& node : nodes) costs.push_back(GetByXml(node));
    return costs;
}

int32_t ContributionCostConfig::GetAmountOrOverrideAmount(ResourceEnum type) const {
    const auto resource = static_cast<size_t>(type);
    // An override of 0 is still an override and makes the price 0; only a resource without one
    // falls back to Amount. Resources beyond the first three have no slot and take Amount as well.
    return resource < PAID_RESOURCES ? m_overrideAmounts[resource].value_or(Amount) : Amount;
}

ContributionMultiplierConfig ContributionMultiplierConfig::GetByXml(const BXmlNode& node) {
    // A negative chance becomes 0 before the cast, which would otherwise turn it into a huge
    // weight.
    return {Util::BXmlUshort(node, "amount", 0),
            static_cast<uint32_t>(std::max(0, Util::BXmlInt(node, "percentChance", 0)))};
}

std::vector<ContributionMultiplierConfig> ContributionMultiplierConfig::GetManyByXml(const BXmlNodeIterator& nodes,
                                                                                     uint32_t& sumWeights) {
    std::vector<ContributionMultiplierConfig> multipliers;
    sumWeights = 0;
    // Weights of 60, 30 and 10 give a sum of 100. The sum holds the configured weights only,
    // without modifiers.
    for (const BXmlNode& node : nodes) sumWeights += multipliers.emplace_back(GetByXml(node)).PercentChance;
    return multipliers;
}

ContributionMultiplierParliamentLevel ContributionMultiplierParliamentLevel::GetByXml(const BXmlNode& node) {
    ContributionMultiplierParliamentLevel level;
    level.m_multipliers = ContributionMultiplierConfig::GetManyByXml(node.FindChildren("multiplier"), level.SumWeights);
    // The limit comes from Modifiers, which has room for five places. A level that breaks the rule
    // is logged but still returned.
    if (level.SumWeights == 0 || level.m_multipliers.size() > MOST)
        DBG::Log("A parliament level needs 1 to {0} law multipliers, one of them with a chance", DBG::ERROR, DBG::World,
                 MOST);
    return level;
}

std::vector<ContributionMultiplierParliamentLevel> ContributionMultiplierParliamentLevel::GetManyByXml(
    const BXmlNodeIterator& nodes) {
    std::vector<ContributionMultiplierParliamentLevel> levels;
    for (const BXmlNode& node : nodes) levels.push_back(GetByXml(node));
    return levels;
}

ContributionMultiplierParliamentLevel::Modifiers ContributionMultiplierParliamentLevel::GetModifiers(
    int32_t fourthBonus, int32_t fifthBonus) {
    // The entries add up to 0, so the total weight stays the same: bonuses of 3 and 2 give -5, 0,
    // 0, 3 and 2.
    return {-(fourthBonus + fifthBonus), 0, 0, fourthBonus, fifthBonus};
}

uint16_t ContributionMultiplierParliamentLevel::Pick(uint32_t roll, const Modifiers& modifiers, int32_t& index) const {
    // Each multiplier owns the stretch of rolls between the sum before it and the sum after it.
    // Weights of 60, 20, 10, 6 and 4 with the modifiers -5, 0, 0, 3 and 2 become 55, 20, 10, 9 and
    // 6. A roll of 80 then passes the sums 55 and 75 and stops at 85, which gives the third
    // multiplier and the index 2.
    uint32_t sum = 0;
    for (size_t i = 0; i < m_multipliers.size(); ++i) {
        const int64_t modifier = i < MOST ? modifiers[i] : 0;
        // The 64-bit modifier makes the addition signed: a weight of 3 with -5 gives -2 and is
        // clamped to 0, where unsigned arithmetic would wrap to a huge number.
        sum += static_cast<uint32_t>(std::max<int64_t>(0, m_multipliers[i].PercentChance + modifier));
        index = static_cast<int32_t>(i);
        if (roll < sum) return m_multipliers[i].Amount;
    }
    // Reached for instance when a level has only three multipliers: the first still gives up its
    // weight, but there is no fourth or fifth to take it. Weights of 60, 30 and 10 with -5 end at
    // 95, so a roll of 97 lands here.
    index = 0;
    return 1;
}

TagEnum ContributionMultiplierParliamentLevel::GetReplacement(size_t index) {
    // The order has to follow the places of the multipliers, since the index from Pick is used
    // here.
    constexpr std::array<TagEnum, MOST> REPLACEMENTS = {
        TagEnum::NULL_TAG, TagEnum::increase_legal_contribution_2nd, TagEnum::increase_legal_contribution_3rd,
        TagEnum::increase_legal_contribution_4th, TagEnum::increase_legal_contribution_5th};
    return index < MOST ? REPLACEMENTS[index] : TagEnum::NULL_TAG;
}

std::vector<AllianceSpeedupAssistCostConfig> AllianceSpeedupAssistCostConfig::GetManyByXml(
    const BXmlNodeIterator& nodes) {
    // Made in full size first, so that a resource can serve as the index. One without a node keeps
    // the amount 0 and therefore costs nothing, and of two nodes for the same resource the later
    // one counts.
    std::vector<AllianceSpeedupAssistCostConfig> costs(PAID_RESOURCES);
    for (const BXmlNode& node : nodes) {
        const ResourceEnum resource = Util::BXmlEnum(node, "resource", ResourceEnum::NONE);
        if (static_cast<size_t>(resource) < PAID_RESOURCES)
            costs[static_cast<size_t>(resource)] = {Util::BXmlInt(node, "amount", 0), resource};
        else
            DBG::Log("[AllianceSpeedupAssistCostConfig] Unable to parse cost config resource type. Skipping entry...",
                     DBG::WARN, DBG::World);
    }
    return costs;
}

int32_t AllianceSpeedupAssistCostConfig::GetCost(int32_t playerAge, int32_t seconds) const {
    constexpr int32_t STEP = 300;
    // The division drops a started step: 899 seconds count as 2 steps, and less than 300 cost
    // nothing. With an amount of 2 at age 5, 900 seconds cost 2 * 3 * 5 = 30, but only 6 in oil,
    // whose price doesn't grow with the age.
    const int64_t cost = int64_t{m_amount} * (seconds / STEP) * (Resource == ResourceEnum::OIL ? 1 : playerAge);
    return static_cast<int32_t>(std::clamp<int64_t>(cost, 0, std::numeric_limits<int32_t>::max()));
}

}  // namespace game
