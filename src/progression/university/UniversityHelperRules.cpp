/*
 * Answers whether a skill may be researched, what still stands in its way and how far each
 * master's tree has come. Levels of single skills are read from Masteries() at each call, while
 * the totals per master come from totalMasterSkills, which UpdateLeaderResearchedCount rebuilds.
 * Completed trees and the requirement of a capstone are judged by those totals, so they have to be
 * refreshed after a level is gained and before CanResearch or CheckMasterySkillRequirement is
 * asked.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/university/MasterConfig.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UniversityHelper.h"
#include "progression/university/UtilMastery.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"

// What the player has learnt at the university, and what may come next.
namespace game {

int UniversityHelper::GetResearchedMasterySkillLevel(const Skill& skill) const {
    return Masteries().GetSkillLevel(skill.id);
}

bool UniversityHelper::HasCompletedMasterySkill(const Skill& skill) const {
    return Masteries().HasCompleted(skill.id);
}

bool UniversityHelper::MasterySkillAtMaxLevel(const Skill& skill) const {
    return GetResearchedMasterySkillLevel(skill) >= skill.maxLevel;
}

// Starts from an empty map, so without a player model no master has an entry. The stored max is
// one below the sum of all levels: skills of 5, 5 and 1 levels give a max of 10.
void UniversityHelper::UpdateLeaderResearchedCount() {
    totalMasterSkills.clear();
    if (!ec.pm) return;
    for (const auto& [id, master] : Main::gameConfig().masters) {
        if (master->nodeConfigs.empty()) continue;
        totalMasterSkills[id] = {Masteries().GetLevelsOfMaster(id), Util::CountLevelsOf(*master) - 1};
    }
}

ResearchedMasterSkillsStruct UniversityHelper::GetMasterySkillCountsByMaster(int masterId) const {
    const auto found = totalMasterSkills.find(masterId);
    return found == totalMasterSkills.end() ? ResearchedMasterSkillsStruct() : found->second;
}

// Adds back the level that was taken off max: a cur of 10 against a max of 10 is not yet complete,
// 11 is. A master without an entry counts as not completed.
bool UniversityHelper::HasCompletedSkillTree(int masterId) const {
    const auto found = totalMasterSkills.find(masterId);
    return found != totalMasterSkills.end() && found->second.cur >= found->second.max + 1;
}

// One available master with an unfinished tree is enough. Requirements and costs of its skills are
// not looked at.
bool UniversityHelper::CanResearch() const {
    if (ec.IsUpgrading()) return false;
    for (const auto& [id, master] : Main::gameConfig().masters)
        if (master->IsAvailable() && !HasCompletedSkillTree(id)) return true;
    return false;
}

// A running research rules out the other skills of the same master too, not just the one being
// learnt.
bool UniversityHelper::CanResearchWithoutCheckingResource(const Skill& skill) const {
    const MasterConfig* master = MasterConfig::Get(skill.masterId);
    return master && master->IsAvailable() && !IsResearchingUniversityMaster(skill.masterId) &&
           !MasterySkillAtMaxLevel(skill) && CheckMasterySkillRequirement(skill);
}

bool UniversityHelper::CheckMasterySkillRequirement(const Skill& skill) const {
    if (ec.GetLevel() < skill.reqUnivLevel) return false;
    // A capstone passes over its requirements list and asks for a sum: with a reqLeaderLv of 10,
    // any spread of 10 levels over the master's skills will do.
    if (skill.isCapstone) return GetMasterySkillCountsByMaster(skill.masterId).cur >= skill.reqLeaderLv;
    for (const auto& [id, level] : skill.requirements)
        if (!Masteries().HasResearched(id) || Masteries().GetSkillLevel(id) < level) return false;
    return true;
}

std::string UniversityHelper::GetRequirementText(const Skill& skill) const {
    std::string text;
    // The line break goes before a line, and only if there is text already, so the result has no
    // empty line at either end.
    const auto add = [&text](bool isMet, const std::string& line) {
        if (!text.empty()) text += '\n';
        text += isMet ? UIMarkup::white : UIMarkup::errorColor;
        text += line;
        text += UIMarkup::endMarkup;
    };
    add(ec.GetLevel() >= skill.reqUnivLevel,
        MiscMessageMgr::GetWithLoc("university_level_requirement", skill.reqUnivLevel));
    if (skill.isCapstone)
        add(GetMasterySkillCountsByMaster(skill.masterId).cur >= skill.reqLeaderLv,
            MiscMessageMgr::GetWithLoc("total_skill_levels_requirement", skill.reqLeaderLv));
    else
        for (const auto& [id, level] : skill.requirements)
            if (const Skill* required = Skill::Get(id))
                add(Masteries().GetSkillLevel(id) >= level,
                    MiscMessageMgr::GetWithLoc("mastery_skill_level_requirement", required->GetDisplayName(), level));
    return text;
}

void UniversityHelper::GetMasterySkillRequirementDataList(const Skill& skill, std::vector<InfoBarData>& rows) const {
    InfoBarData& row = rows.emplace_back();
    row.subtitle = MiscMessageMgr::GetWithLoc("mastery_node_lock_win_title");
    row.spriteId = "icon_action_lock";
    row.reqtitle = GetRequirementText(skill);
}

}  // namespace game
