/*
 * Keeps one skill's level and research state: UpdateLevel raises the level locally and marks it
 * unconfirmed, and SetLevel clears that mark when the server's level is no lower.
 */
#include "progression/university/MasterySkillInfo.h"

#include "progression/university/MasterySkillConfig.h"

namespace game {

MasterySkillInfo::MasterySkillInfo(int32_t id) : skillId(id) {
    // An id without a config leaves maxLevel at 0.
    if (const MasterySkillConfig* skill = MasterySkillConfig::Get(id)) maxLevel = skill->maxLevel;
}

void MasterySkillInfo::SetLevel(int32_t newLevel) {
    if (!isDirty || newLevel < level) return;
    level = newLevel;
    isDirty = false;
}

void MasterySkillInfo::UpdateLevel() {
    ++level;
    isDirty = true;
}

void MasterySkillInfo::EndResearch() {
    startTime = NOT_RESEARCHING;
    ++research;
}

bool MasterySkillInfo::IsComplete() const {
    const MasterySkillConfig* skill = MasterySkillConfig::Get(skillId);
    return skill && level >= skill->maxLevel;
}

}  // namespace game
