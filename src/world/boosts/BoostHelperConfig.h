#pragma once

#include <cstdint>
#include <vector>

#include "world/boosts/BoostEffectConfig.h"

namespace game {

// The effects of a blessing or another boost on each of its levels. Levels count from 1.
class BoostHelperConfig {
  public:
    static constexpr float range = 99;  // cells: a boost reaches the whole city

    explicit BoostHelperConfig(const BXmlNode& node);
    static const BoostHelperConfig* Get(TagEnum kind);  // null for a kind that is no boost

    int32_t GetMaxLevel() const { return static_cast<int32_t>(effects.size()); }
    const std::vector<BoostEffectConfig>& GetEffects(int32_t level) const;  // beyond the last level: the last one's
    const BoostEffectConfig* GetEffect(TagEnum type, int32_t level) const;
    bool HasEffect(TagEnum type, int32_t level) const { return GetEffect(type, level) != nullptr; }
    void ReplaceEffects(int32_t level, std::vector<BoostEffectConfig> others) const;  // each live event brings its own

    // Returns -1 if the level doesn't exist or no level has such a limit, and 0 if only other levels have one.
    double GetDuration(int32_t level) const { return OfLevel(durationByLevel, level); }  // minutes
    int32_t GetMaxAttackUses(int32_t level) const { return OfLevel(maxAttackUsesByLevel, level); }
    int32_t GetMaxDefenseUses(int32_t level) const { return OfLevel(maxDefenseUsesByLevel, level); }

    int32_t rateInSecs = 0;          // the period of an effect that is shown per second
    int64_t defaultDuration = 0;     // minutes, for an event blessing that is given none
    std::vector<TagEnum> boostTags;  // buildings that light up while the boost is selected

  private:
    static int32_t OfLevel(const std::vector<int32_t>& limits, int32_t level);

    mutable std::vector<std::vector<BoostEffectConfig>> effects;
    std::vector<int32_t> maxDefenseUsesByLevel, maxAttackUsesByLevel, durationByLevel;
};

}  // namespace game
