/*
 * Works out levels, completion and bonuses from the MasterySkills passed in, and turns them into
 * button texts, helper texts and info rows. A skill that is absent there has level 0 by way of
 * LevelIn, so a player who has begun nothing needs no special case. Texts about a price or a
 * running research take a UniversityHelper instead, because they depend on the time left, the
 * owner's gems and the player's bonuses. Nothing is kept between calls.
 */
#include "progression/university/UtilMastery.h"

#include <algorithm>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/university/MasterConfig.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasterySkillConfig.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game {
namespace {

int32_t LevelIn(const MasterySkills& skills, int32_t id) {
    const MasterySkillInfo* info = skills.Find(id);
    return info ? info->level : 0;
}

// Drops the fraction before formatting, so 1234.9 is shown as 1234 and a bonus is not overstated.
std::string WithSeparators(float amount) {
    return NumericFormatter::ToDelimitedString(engine::RoundTowardZero(amount));
}

}  // namespace

// Adds up the highest levels, not the learnt ones. Cells of another category and skills without a
// config add nothing.
int32_t Util::CountLevelsOf(const MasterConfig& master) {
    int32_t levels = 0;
    for (const MasteryNodeConfig& cell : master.nodeConfigs)
        if (const MasterySkillConfig* skill =
                cell.cellCategory == CellCategory::skill ? MasterySkillConfig::Get(cell.skillID) : nullptr)
            levels += skill->maxLevel;
    return levels;
}

// Goes by the capstone's presence alone, whatever its level, whereas UniversityHelper compares
// sums of levels.
bool Util::HasCompletedSkillTree(int masterId, const MasterySkills& masterySkills) {
    const MasterConfig* master = MasterConfig::Get(masterId);
    return master && masterySkills.ContainsKey(master->capstoneSkillId);
}

bool Util::HasCompletedMasterySkill(int skillId, const MasterySkills& masterySkills) {
    const MasterySkillInfo* info = masterySkills.Find(skillId);
    return info && info->IsComplete();
}

// The capstone itself isn't counted among what leads to it.
ResearchedMasterSkillsStruct Util::GetMasterySkillCountsByMaster(int masterId, const MasterySkills& masterySkills) {
    ResearchedMasterSkillsStruct counts;
    const MasterConfig* master = MasterConfig::Get(masterId);
    if (!master) return counts;
    // A master without skills would come to -1 here, so the floor keeps max at 0.
    counts.max = std::max(CountLevelsOf(*master) - 1, 0);
    for (const MasteryNodeConfig& cell : master->nodeConfigs)
        if (cell.cellCategory == CellCategory::skill) counts.cur += LevelIn(masterySkills, cell.skillID);
    // The sum above includes the capstone's level, which max leaves out. With skills of 5, 5 and 1
    // levels all learnt, cur is 11 and is cut to 10, so a window shows 10 of 10 and not 11 of 10.
    counts.cur = std::min(counts.cur, counts.max);
    return counts;
}

int32_t Util::GetUniversityCostAmount(const PlayerModel& pm, int32_t, TagEnum bonusType) {
    const MasteryData& masteries = pm.sm.Masteries();
    int32_t sum = 0;
    // Each bonus loses its fraction before it is added: two skills of 2.6 give 4, not 5. Rounding
    // the sum instead would change the result.
    for (const MasterySkillConfig* skill : masteries.GetModifierConfigs(bonusType))
        sum += engine::RoundTowardZero(skill->GetLevelBonus(masteries.GetSkillLevel(skill->id)));
    return sum;
}

// Stops at the first capstone with this target whose master is known, and returns an empty text if
// there is none.
std::string Util::GetUniversityLeaderForCapstoneTech(TagEnum leaderTech) {
    for (const auto& [id, skill] : Main::gameConfig().masterySkills)
        if (skill->isCapstone && skill->target == leaderTech)
            if (const MasterConfig* master = MasterConfig::Get(skill->masterId)) return master->GetDisplayedName();
    return {};
}

// Treats the skill as a single job, which picks the wording and the speed-up rule for one
// research.
std::string Util::GetUniversityFinishButtonText(const MasterySkillConfig& skill, const UniversityHelper& university) {
    return GetUniversityFinishButtonText(1, university.GetBuyThroughCost(skill), university);
}

// The checks run from the cheapest outcome to the dearest: free, then speed-up, then a price in
// gems. A cost of 0 or less has to leave first, or it would be shown as a price.
std::string Util::GetUniversityFinishButtonText(int count, int cost, const UniversityHelper& university) {
    if (cost <= 0) return MiscMessageMgr::GetWithLoc("research_finish_free");
    const bool isOne = count == 1;
    // A single research is judged by its own cost, several together by whether there is an active
    // archive. Either way the speed-up wording takes the place of the price.
    if (isOne ? CanShowSpeedUpActionForJob(cost, AllianceSpeedupRequestUtility::SpeedupType::UNIVERSITY)
              : HasActiveArchive())
        return MiscMessageMgr::GetWithLoc("action_speed_up");
    std::string amount = NumericFormatter::ToDelimitedString(cost);
    // Having exactly the price is enough: 50 gems against a cost of 50 keep the plain colour, 49
    // do not.
    if (university.Entity().OwnerTotal(TagEnum::GEMS) < cost)
        amount = std::string(UIMarkup::errorColor) + amount + std::string(UIMarkup::endMarkup);
    return MiscMessageMgr::GetWithLoc(isOne ? "research_finish_now" : "research_finish_all", amount,
                                      UIMarkup::GetResourceTextIcon(TagEnum::GEMS));
}

std::string Util::GetMasterySkillResearchingHelperText(const MasterySkillConfig& skill,
                                                       const UniversityHelper& university, bool withSkillDescription) {
    const int32_t count = skill.GetCitizenCostWithBonus(*university.Entity().pm);
    std::string citizens = std::to_string(count);
    // The discount colour marks any difference from the configured number, so it would also appear
    // if the count had gone up.
    if (count != skill.civilianCost)
        citizens = std::string(UIMarkup::discountColor) + citizens + std::string(UIMarkup::endMarkup);
    // The time left can fall below zero once the research has run out, so it is held at 0 for
    // display.
    const std::string time = UIMarkup::GetRoundedTimeString(std::max(0.0, university.GetResearchTimeLeft(skill)));
    return withSkillDescription
               ? MiscMessageMgr::GetWithLoc("mastery_skill_researching", skill.GetDisplayName(), time, citizens)
               : MiscMessageMgr::GetWithLoc("mastery_skill_researching_without_skill_description", time, citizens);
}

std::string Util::GetMasterySkillResearchingHelperText(int numCurResearches, int numWorkers) {
    return MiscMessageMgr::GetWithLoc("multiple_mastery_skill_researching", numCurResearches, numWorkers);
}

InfoBarData Util::GetMasterySkillBonusInfoBar(const MasterySkillConfig& skill, const MasterySkills& masterySkills,
                                              bool showNextBonus) {
    const int32_t level = LevelIn(masterySkills, skill.id);
    // At level 0 the next bonus is that of level 1.
    const float now = skill.GetLevelBonus(level), next = skill.GetLevelBonus(level + 1);
    const char* format = skill.isFlatBonus ? "university_research_win_title" : "info_percent";
    InfoBarData row;
    // The two named targets are tested before isFlatBonus, since the general subtitles would
    // otherwise take them too.
    row.subtitle = MiscMessageMgr::GetWithLoc(
        skill.target == TagEnum::TECH_INCREASE_ROAD_GOLD_RATE    ? "university_bonus_gold_per_road_subtitle"
        : skill.target == TagEnum::TECH_ARTIFACT_STORAGE_BONUS_3 ? "university_bonus_museum_storage_subtitle"
        : skill.isFlatBonus                                      ? "university_bonus_flat"
                                                                 : "university_bonus_percentage");
    row.current = now;
    row.spriteId = "row_" + skill.spriteB;
    // With bonuses of 10 now and 15 next, the title shows 10 and changedAmount 5. If the next
    // level brings no more, changedAmount stays unset.
    if (level > 0) {
        row.title = MiscMessageMgr::GetWithLoc(format, WithSeparators(now));
        if (showNextBonus && next > now)
            row.changedAmount = MiscMessageMgr::GetWithLoc(format, WithSeparators(next - now));
    } else if (showNextBonus) {
        // Nothing is learnt yet, so the title itself shows what the first level would bring, in
        // the upgrade colour. Without showNextBonus the title is left as it was.
        row.title = std::string(UIMarkup::upgradeColor) + MiscMessageMgr::GetWithLoc(format, WithSeparators(next));
    }
    return row;
}

InfoBarData Util::GetMasterySkillResearchedLevelInfoBar(const MasterySkillConfig& skill,
                                                        const MasterySkills& masterySkills) {
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc("university_current_tech_level_subtitle");
    row.title =
        MiscMessageMgr::GetWithLoc("university_current_tech_level", LevelIn(masterySkills, skill.id), skill.maxLevel);
    row.spriteId = "icon_action_university";
    return row;
}

}  // namespace game
