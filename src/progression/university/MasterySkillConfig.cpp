/*
 * Builds the skills of the university from XML and works out what a level costs the player in
 * resources, time and citizens. GetByXml copies the rows of a skill's two tables into it, so both
 * sets of tables must be loaded before the skills. Lookups by level then go through RowOfLevel.
 * The costs with bonuses combine a base value with the player's stats, chosen by the resource that
 * the skill is paid in. For many of those stats, MasteryData::ShouldApplyBonus decides whether
 * they count for this skill.
 */
#include "progression/university/MasterySkillConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "content/texts/LocMgr.h"
#include "core/log/Errors.h"
#include "player/PlayerModel.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasteryLevels.h"
#include "progression/university/MasteryTags.h"
#include "progression/university/UtilMastery.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

// The tags that belong to one resource. citizens is a function because MasteryTags supplies that
// tag through a call, while the table itself is a compile-time constant. A resource may lack a
// time stat (NULL_TAG) or a citizens stat (null), as oil does, so users check both.
struct ResearchDiscount {
    TagEnum resource, budget, cost, time;
    TagEnum (*citizens)();
};

// Which bonuses hold for skills that are paid in a resource.
constexpr ResearchDiscount RESEARCH_DISCOUNTS[] = {
    {TagEnum::GOLD, TagEnum::gold_budget_reduction, TagEnum::TECH_UNIVERSITY_SKILL_GOLD_COST_BONUS,
     TagEnum::TECH_UNIVERSITY_GOLD_RESEARCH_TIME_BONUS, &MasteryTags::GoldCitizens},
    {TagEnum::FOOD, TagEnum::food_budget_reduction, TagEnum::TECH_UNIVERSITY_SKILL_FOOD_COST_BONUS,
     TagEnum::TECH_UNIVERSITY_FOOD_RESEARCH_TIME_BONUS, &MasteryTags::FoodCitizens},
    {TagEnum::OIL, TagEnum::oil_budget_reduction, TagEnum::TECH_UNIVERSITY_SKILL_OIL_COST_BONUS, TagEnum::NULL_TAG,
     nullptr},
};

// Null for a resource without a row, such as the NULL_TAG of a skill whose cost type wasn't
// recognised.
const ResearchDiscount* FindResearchDiscount(TagEnum resource) {
    const auto found = std::ranges::find(RESEARCH_DISCOUNTS, resource, &ResearchDiscount::resource);
    return found == std::end(RESEARCH_DISCOUNTS) ? nullptr : found;
}

constexpr TagEnum WONDER_BOOST = TagEnum::boost_university_research_time_bonus;

// The wonder's boost while it is active. Research that began under it keeps the boost.
int32_t NominalWonderBoost(const PlayerModel& pm) {
    // Reads the amount from the wonder's config instead of the player's total, so it is available
    // after the boost has run out. A missing wonder, helper config or power counts as 0.
    const EntityConfig* wonder = EntityConfig::Get(TagEnum::wonder_atomium);
    if (!wonder || !wonder->wonderHelperConfig) return 0;
    const auto& powers = wonder->wonderHelperConfig->GetWonderBonus(TagEnum::wonder_player_stat);
    const auto power = std::ranges::find(powers, WONDER_BOOST, &WonderBonus::key);
    return power == powers.end() ? 0 : power->GetAmountWithTechModifier(pm);
}

// Takes the nearest row for a level outside the table: with 10 rows, level 0 reads the first and
// level 12 the tenth. The empty table must be dealt with first, because clamp needs an upper bound
// that isn't below the lower one.
template <class Row>
const Row* RowOfLevel(const GameConfig::List<Row>& rows, int32_t level) {
    if (rows.empty()) return nullptr;
    return rows[static_cast<size_t>(std::clamp<int32_t>(level, 1, static_cast<int32_t>(rows.size())) - 1)].get();
}

// Stops the loading of a skill whose table is missing or too short: 10 levels with 8 rows throw,
// while spare rows are accepted. At least one row is required even when maxLevel is 0, so a skill
// that was read this way has a first row for GetCostType.
template <class Row>
GameConfig::List<Row> RequireTable(const SmallerDictionary<int32_t, GameConfig::List<Row>>& tables, const char* sort,
                                   int32_t id, const MasterySkillConfig& skill) {
    const GameConfig::List<Row>* rows = tables.Find(id);
    const auto count = rows ? static_cast<int32_t>(rows->size()) : 0;
    if (count < std::max(skill.maxLevel, 1))
        throw ArgumentError("skill " + std::to_string(skill.id) + " has " + std::to_string(skill.maxLevel) +
                            " levels, but its table of " + sort + ", " + std::to_string(id) + ", has " +
                            std::to_string(count));
    // rows can't be null here: a missing table counts as 0 rows, which is below the minimum of 1.
    return *rows;
}

// The groups are flattened into one dictionary, so which group a requirement stood in is lost.
// Entries with no id or with id 0 are left out.
SmallerDictionary<int32_t, int32_t> ReadRequirements(const BXmlNode& cell) {
    SmallerDictionary<int32_t, int32_t> requirements;
    for (const BXmlNode& group : cell.Children())
        for (const BXmlNode& skill : group.Children())
            if (const int32_t id = Util::BXmlInt(skill, "id", 0); id != 0)
                requirements.Set(id, Util::BXmlInt(skill, "level", 0));
    return requirements;
}

// Turns the subject's tag into a name to display, trying troops, then tactics, then buildings.
// Text that isn't a tag, or a tag that is none of these, is returned unchanged.
std::string NameOfSubject(const std::string& name) {
    const TagEnum tag = Tag::FindByParts({name});
    if (tag == TagEnum::NULL_TAG) return name;
    if (TroopConfig::Get(tag)) return TroopConfig::GetDisplayName(tag);
    if (const SpellConfig* tactic = SpellConfig::Get(tag)) return tactic->GetDisplayName();
    const auto* kind = Main::gameConfig().entities.Find(tag);
    if (!kind) return name;
    // A building is named after the player's highest one of that kind, since the name is asked of
    // the built entity. The id is compared because the query goes by tag. If none is built, the
    // name in the config serves.
    const EntityController* best = nullptr;
    for (const engine::Ref<EntityController> built : TagQuery::All(tag))
        if (built->entityId == tag && (!best || built->GetLevel() > best->GetLevel())) best = built.Get();
    return best ? best->GetDisplayName() : (*kind)->GetDisplayName();
}

}  // namespace

// The tables in gc must be complete by now, as their rows are copied here. Throws ArgumentError
// through RequireTable when one doesn't cover the skill's levels.
MasterySkillConfig MasterySkillConfig::GetByXml(const BXmlNode& cell, const GameConfig& gc) {
    MasterySkillConfig skill;
    skill.id = Util::BXmlInt(cell, "buffId", 0);
    skill.nameA = Util::BXmlString(cell, "buffNameA", "");
    // A "0" in the data means that there is no subject, so GetDisplayName leaves the prefix out.
    if (skill.nameA == "0") skill.nameA.clear();
    skill.nameBID = Util::BXmlLocID(cell, "buffNameB", "buffNameBID", true);
    skill.growthId = Util::BXmlInt(cell, "buffGrowth", 0);
    skill.costId = Util::BXmlInt(cell, "buffCost", 0);
    skill.spriteA = Util::BXmlString(cell, "spriteA", "");
    skill.spriteB = "icon_" + Util::BXmlString(cell, "spriteB", "");
    skill.maxLevel = Util::BXmlInt(cell, "maxLv", 0);
    skill.reqUnivLevel = Util::BXmlInt(cell, "univLv", 0);
    skill.target = Util::BXmlTagEnumNoEdit(cell, "tagEnum");
    skill.descriptionID = Util::BXmlLocID(cell, "description", "descriptionID", true);
    skill.isFlatBonus = Util::BXmlBool(cell, "isFlatBonus", false);
    skill.hideInfoBar = Util::BXmlBool(cell, "hideInfoBar", false);
    skill.masterId = Util::BXmlInt(cell, "masterId", 0);
    skill.civilianCost = Util::BXmlInt(cell, "civilianCost", 0);
    skill.overrideCivilianCost = Util::BXmlInt(cell, "overrideCivilianCost", 0);
    skill.reqLeaderLv = Util::BXmlInt(cell, "leaderLv", 0);
    skill.requirements = ReadRequirements(cell);
    // On unless the attribute is exactly "0"; a missing attribute leaves it on.
    skill.affectsResearch = cell.FindAttributeValue("affectsResearch") != "0";
    skill.isCapstone = Util::BXmlInt(cell, "isCapstone", 0) == 1;
    // Must come after id, maxLevel, costId and growthId have been read, since RequireTable checks
    // against them and names them in its error.
    skill.costs = RequireTable(gc.masterySkillCosts, "costs", skill.costId, skill);
    skill.growths = RequireTable(gc.masterySkillGrowths, "bonuses", skill.growthId, skill);
    return skill;
}

// The config keeps ownership; callers get a plain pointer and must not delete it.
const MasterySkillConfig* MasterySkillConfig::Get(int32_t id) {
    const auto* skill = Main::gameConfig().masterySkills.Find(id);
    return skill ? skill->get() : nullptr;
}

std::string MasterySkillConfig::GetDisplayName() const {
    const std::string name = LocMgr::Get(nameBID);
    return nameA.empty() ? name : NameOfSubject(nameA) + " " + name;
}

std::string MasterySkillConfig::GetDescription() const {
    return LocMgr::Get(descriptionID);
}

// Master 3 and skill 41 give "mastery_skill_3_41".
std::string MasterySkillConfig::GetObjectName() const {
    return "mastery_skill_" + std::to_string(masterId) + "_" + std::to_string(id);
}

// The first row speaks for the whole table, so all levels of a skill count as paid in the same
// resource.
TagEnum MasterySkillConfig::GetCostType() const {
    return costs.empty() ? TagEnum::NULL_TAG : costs.front()->costType;
}

int32_t MasterySkillConfig::GetLevelResearchTime(int32_t level) const {
    const MasterySkillCostConfig* row = RowOfLevel(costs, level);
    return row ? row->timeInSecs : 0;
}

int32_t MasterySkillConfig::GetLevelXPReward(int32_t level) const {
    const MasterySkillCostConfig* row = RowOfLevel(costs, level);
    return row ? row->xpReward : 0;
}

float MasterySkillConfig::GetLevelBonus(int32_t level) const {
    const MasterySkillGrowthConfig* row = RowOfLevel(growths, level);
    return row ? static_cast<float>(row->bonus) : 0;
}

TagEnum MasterySkillConfig::GetCostBonusStat() const {
    const ResearchDiscount* discount = FindResearchDiscount(GetCostType());
    return discount ? discount->cost : TagEnum::NULL_TAG;
}

// NULL_TAG both for a resource without a row and for oil, whose row has no time stat. Callers must
// test for it before they ask for a total.
TagEnum MasterySkillConfig::GetTimeBonusStat() const {
    const ResearchDiscount* discount = FindResearchDiscount(GetCostType());
    return discount ? discount->time : TagEnum::NULL_TAG;
}

// Takes the sum of the discounts off the table's cost and drops the fraction. With a budget
// reduction of 10 and a cost bonus of 15, a base of 999 is multiplied by 0.75 and gives 749. The
// budget reduction counts without a question, while the cost bonus depends on ShouldApplyBonus.
int32_t MasterySkillConfig::GetLevelCostAmount(int32_t level) const {
    const MasterySkillCostConfig* row = RowOfLevel(costs, level);
    const int32_t base = row ? row->costAmount : 0;
    const ResearchDiscount* discount = FindResearchDiscount(GetCostType());
    if (!discount) return base;
    const PlayerModel& pm = *Main::pm();
    const MasteryData& masteries = pm.sm.Masteries();
    int32_t percent = pm.GetTotalStat(discount->budget);
    if (masteries.ShouldApplyBonus(id, discount->cost, true)) percent += pm.GetTotalStat(discount->cost);
    if (masteries.ShouldApplyBonus(id, discount->cost, false))
        percent += Util::GetUniversityCostAmount(pm, id, discount->cost);
    // A sum of 0 or less leaves the cost as it is, so the stats can't raise it. It also avoids the
    // float below, which can't hold every whole number above 16,777,216.
    if (percent < 1) return base;
    // Capped at 100, so larger discounts make the level free instead of giving a negative cost.
    const float share = static_cast<float>(100 - std::min(percent, 100)) / 100;
    return engine::RoundTowardZero(share * static_cast<float>(base));
}

// Adds the percentages and shortens the table's time by them, up to the cap: 30 percent off 7200
// seconds leaves about 5040. The general time stat and the one for the resource count if
// ShouldApplyBonus agrees; the three stats in the loop are added as they are.
double MasterySkillConfig::GetLevelResearchTimeWithBonus(const PlayerModel& pm, int32_t level) const {
    const MasteryData& masteries = pm.sm.Masteries();
    const auto ifItCounts = [&](TagEnum stat) {
        return stat != TagEnum::NULL_TAG && masteries.ShouldApplyBonus(id, stat, false) ? pm.GetTotalStat(stat) : 0;
    };
    int32_t percent = ifItCounts(MasteryTags::Time()) + ifItCounts(GetTimeBonusStat());
    for (const TagEnum stat : {TagEnum::TECH_UNIVERSITY_SKILL_RESEARCH_TIME_BONUS,
                               TagEnum::artifactMod_ResearchTime_University, TagEnum::university_time_reduction})
        percent += pm.GetTotalStat(stat);
    // A research that began under the boost keeps it after the boost has ended. The player's total
    // is 0 by then, so the nominal amount from the wonder's config takes its place.
    if (masteries.ShouldApplyBonus(id, WONDER_BOOST, true)) {
        const int32_t boost = pm.GetTotalStat(WONDER_BOOST);
        percent += boost >= 1 ? boost : NominalWonderBoost(pm);
    }
    const float share = static_cast<float>(100 - std::min(percent, MasteryTags::MOST_TIME_BONUS)) / 100;
    return GetLevelResearchTime(level) * static_cast<double>(share);
}

// These stats are numbers of citizens, not percentages: 50 less 8 in general and 5 for gold leaves
// 37. Each is taken off only if ShouldApplyBonus agrees, and oil has none of its own.
int32_t MasterySkillConfig::GetCitizenCostWithBonus(const PlayerModel& pm) const {
    int32_t citizens = GlobalVars::TimeCitizenConfigEnabled ? overrideCivilianCost : civilianCost;
    const auto subtract = [&](TagEnum stat) {
        if (pm.sm.Masteries().ShouldApplyBonus(id, stat, false)) citizens -= pm.GetTotalStat(stat);
    };
    subtract(MasteryTags::Citizens());
    const ResearchDiscount* discount = FindResearchDiscount(GetCostType());
    if (discount && discount->citizens) subtract(discount->citizens());
    // The reductions can exceed the base, as with 12 off 10, and the cost then stops at 0.
    return std::max(citizens, 0);
}

}  // namespace game
