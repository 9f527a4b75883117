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
    int32_t oldLevel = 0;  // whose bonus and experience the player has now
    bool isDirty = true;   // the server hasn't confirmed the level yet
    // What sped up or cheapened its research when that began: other skills, technologies and boosts.
    std::vector<int32_t> modifierIds;
    std::vector<TagEnum> modifierTechs;
    double startTime = 0;          // by the server's clock; bonuses have moved it back
    bool speedUpInFlight = false;  // the server is still to answer
    uint32_t research = 0;         // changes with every start and end, so that late replies find out

    // From the server; a level that it hasn't caught up with stays.
    void SetLevel(int32_t newLevel);
    void UpdateLevel();  // by one, here first
    void EndResearch();
    bool IsComplete() const;
};

using MasterySkills = SmallerDictionary<int, MasterySkillInfo>;  // by skill id

}  // namespace game
