#pragma once

#include <cstdint>
#include <vector>

#include "engine/Pending.h"
#include "world/BoostEffectConfig.h"

namespace game {

// What a blessing or another boost does on each of its levels.
class BoostHelperConfig {
  public:
    PENDING("boosts: how long and how often they work, and on which buildings it shows");
    explicit BoostHelperConfig(const BXmlNode& node);
    const std::vector<BoostEffectConfig>& GetEffects(int32_t level) const;  // from 1 on; the last holds for higher ones

  private:
    std::vector<std::vector<BoostEffectConfig>> effects;
};

}  // namespace game
