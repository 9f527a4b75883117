/*
 * Reads the tables of costs and bonuses that skills refer to by id. Both kinds go through
 * ReadTiers, which makes a list of rows for each table, with the row of level 1 first. Nothing in
 * the rows states their level, so their order in the XML is what defines it.
 */
#include "progression/university/MasteryLevels.h"

#include "config/bxml/UtilBXml.h"
#include "engine/Math.h"
#include "progression/university/MasterySkillConfig.h"

namespace game {
namespace {

// The match is exact: "Gold" or a missing name gives NULL_TAG, and such a skill finds no resource
// discount.
TagEnum ParseCostType(std::string_view name) {
    if (name == "gold") return TagEnum::GOLD;
    if (name == "food") return TagEnum::FOOD;
    return name == "oil" ? TagEnum::OIL : TagEnum::NULL_TAG;
}

// Rows are appended in document order, so level 3 is at index 2. A second tier with the same id
// continues the first one's list instead of replacing it. The rows are constant and held by shared
// pointers, so skills can share them.
template <class Row, class Read>
SmallerDictionary<int32_t, GameConfig::List<Row>> ReadTiers(const BXmlNodeIterator& tiers, const Read& read) {
    SmallerDictionary<int32_t, GameConfig::List<Row>> tables;
    for (const BXmlNode& tier : tiers) {
        const int32_t id = Util::BXmlInt(tier, "id", 0);
        GameConfig::List<Row>& rows = tables.GetOrAdd(id);
        for (const BXmlNode& level : tier.Children()) rows.push_back(std::make_shared<const Row>(read(id, level)));
    }
    return tables;
}

}  // namespace

MasterySkillCostConfig::Tables MasterySkillCostConfig::GetManyManyByXml(const BXmlNodeIterator& tiers) {
    return ReadTiers<MasterySkillCostConfig>(tiers, [](int32_t id, const BXmlNode& level) {
        return MasterySkillCostConfig{.id = id,
                                      .costAmount = Util::BXmlInt(level, "costAmount", 0),
                                      .xpReward = Util::BXmlInt(level, "xpReward", 0),
                                      .timeInSecs = Util::BXmlInt(level, "timeInSecs", 0),
                                      .costType = ParseCostType(level.FindAttributeValue("costType"))};
    });
}

// Stricter than the lookups in MasterySkillConfig, which take the nearest row: in a table of 10,
// level 10 reads index 9, while levels 0 and 11 give 0.
int32_t MasterySkillCostConfig::GetUpgradeXP(int32_t skillID, int32_t level) {
    const MasterySkillConfig* skill = MasterySkillConfig::Get(skillID);
    return skill && level >= 1 && level <= std::ssize(skill->costs) ? skill->costs[level - 1]->xpReward : 0;
}

// The bonus may be written with a fraction, but only the whole part is kept: 12.75 becomes 12.
MasterySkillGrowthConfig::Tables MasterySkillGrowthConfig::GetManyManyByXml(const BXmlNodeIterator& tiers) {
    return ReadTiers<MasterySkillGrowthConfig>(tiers, [](int32_t id, const BXmlNode& level) {
        return MasterySkillGrowthConfig{id, engine::RoundTowardZero(Util::BXmlFloat(level, "bonus", 0))};
    });
}

}  // namespace game
