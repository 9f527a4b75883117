#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

// How far a player has got with a skill.
struct MasterySkillInfo {
    static constexpr double NOT_RESEARCHING = -1;

    MasterySkillInfo() = default;
    explicit MasterySkillInfo(int32_t id);

    int32_t skillId = 0;
    int32_t maxLevel = 0;
    int32_t level = 0;     // learnt; 0 while the first is being researched
    int32_t oldLevel = 0;  // the level whose bonus and experience have been applied to the player
    bool isDirty = true;   // the server hasn't confirmed the level yet
    // What sped up or cheapened its research when that began: other skills, technologies and boosts.
    std::vector<int32_t> modifierIds;
    std::vector<TagEnum> modifierTechs;
    double startTime = 0;          // by the server's clock; moved into the past by time bonuses
    bool speedUpInFlight = false;  // the server is still to answer
    uint32_t research = 0;         // changes with every start and end, so that late replies find out

    // Applies the server's level. Ignored if it is lower than an unconfirmed local level, or if the level is confirmed
    // already.
    void SetLevel(int32_t newLevel);
    void UpdateLevel();  // by one, here first
    void EndResearch();
    bool IsComplete() const;
};

using MasterySkills = SmallerDictionary<int, MasterySkillInfo>;  // by skill id

}  // namespace game
