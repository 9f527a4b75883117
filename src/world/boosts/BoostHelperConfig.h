#pragma once

#include <cstdint>
#include <vector>

#include "engine/Pending.h"
#include "world/boosts/BoostEffectConfig.h"

namespace game {

// What a blessing or another boost does on each of its levels.
class BoostHelperConfig {
  public:
    PENDING("boosts: how long those of events work, and on which buildings it shows");
    explicit BoostHelperConfig(const BXmlNode& node);
    const std::vector<BoostEffectConfig>& GetEffects(int32_t level) const;  // from 1 on; the last holds for higher ones
    // Below 1: not limited in this way. A level that it doesn't have isn't.
    double GetDuration(int32_t level) const { return LimitsOf(level).minutes; }
    int32_t GetMaxAttackUses(int32_t level) const { return LimitsOf(level).attacks; }
    int32_t GetMaxDefenseUses(int32_t level) const { return LimitsOf(level).defenses; }

    int32_t rateInSecs = 0;  // between two pulses of healing

  private:
    struct Limits {
        int32_t minutes = -1, attacks = -1, defenses = -1;
    };
    Limits LimitsOf(int32_t level) const;

    std::vector<Limits> m_limits;
    std::vector<std::vector<BoostEffectConfig>> effects;
};

}  // namespace game
