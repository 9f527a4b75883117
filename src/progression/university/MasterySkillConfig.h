#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"
#include "ui/info/InfoBarData.h"

namespace game {

class PlayerModel;

// Something that a master of the university teaches, level by level.
struct MasterySkillConfig {
    PENDING("the university: its masters and their skills");
    TagEnum target{};  // what it improves
    std::string spriteA;
    bool hideInfoBar = false;  // its bonus isn't told as a figure

    std::string GetDisplayName() const { return {}; }
    std::string GetDescription() const { return {}; }
    static const MasterySkillConfig* Get(int32_t) { return nullptr; }
    int32_t GetCitizenCostWithBonus(const PlayerModel&) const { return 0; }
    int32_t GetLevelXPReward(int32_t) const { return 0; }
};

namespace Util {
// The name of the master whose last skill leads to that technology.
inline std::string GetUniversityLeaderForCapstoneTech(TagEnum) {
    return {};
}
inline InfoBarData GetMasterySkillBonusInfoBar(const MasterySkillConfig&, const PlayerModel&, bool /*showNextBonus*/) {
    return {};
}
}  // namespace Util
}  // namespace game
