#pragma once

#include <cstdint>
#include <string>

#include "progression/university/MasterySkillInfo.h"
#include "progression/university/UniversityHelper.h"

namespace game {

class PlayerModel;
struct InfoBarData;
struct MasterConfig;
struct MasterySkillConfig;

// Small questions about masters and their skills, and the texts that several windows show. The skills are those of any
// player, as masterySkills says.
namespace Util {

int32_t CountLevelsOf(const MasterConfig& master);                             // of all its skills
bool HasCompletedSkillTree(int masterId, const MasterySkills& masterySkills);  // its capstone has been begun
bool HasCompletedMasterySkill(int skillId, const MasterySkills& masterySkills);
ResearchedMasterSkillsStruct GetMasterySkillCountsByMaster(int masterId, const MasterySkills& masterySkills);
int32_t GetUniversityCostAmount(const PlayerModel& pm, int32_t skillId, TagEnum bonusType);  // percent
// The name of the master whose last skill leads to that technology.
std::string GetUniversityLeaderForCapstoneTech(TagEnum leaderTech);

// --- texts of what is being researched
std::string GetUniversityFinishButtonText(const MasterySkillConfig& skill, const UniversityHelper& university);
std::string GetUniversityFinishButtonText(int count, int cost, const UniversityHelper& university);
std::string GetMasterySkillResearchingHelperText(const MasterySkillConfig& skill, const UniversityHelper& university,
                                                 bool withSkillDescription);
std::string GetMasterySkillResearchingHelperText(int numCurResearches, int numWorkers);

// --- rows of the info window and the upgrade window
InfoBarData GetMasterySkillBonusInfoBar(const MasterySkillConfig& skill, const MasterySkills& masterySkills,
                                        bool showNextBonus);
InfoBarData GetMasterySkillResearchedLevelInfoBar(const MasterySkillConfig& skill, const MasterySkills& masterySkills);

}  // namespace Util
}  // namespace game
