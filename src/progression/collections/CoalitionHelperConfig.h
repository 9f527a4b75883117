#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "world/boosts/BoostEffectConfig.h"

namespace game {

// Troops of one kind that a coalition sends.
struct CoalitionTroopConfig {
    TagEnum type{};
    int32_t amount = 0, level = 0;

    static CoalitionTroopConfig GetByXml(const BXmlNode& node);
    static std::vector<CoalitionTroopConfig> GetManyByXml(const BXmlNodeIterator& nodes);
};

// A coalition's bonuses and research costs for each level. Levels count from 1; one that the
// coalition doesn't have gives and takes nothing.
class CoalitionHelperConfig {
  public:
    explicit CoalitionHelperConfig(const BXmlNode& node);
    static const CoalitionHelperConfig* Get(TagEnum coalition);  // of the configuration in use; null: it is none

    int32_t GetMaxLevel() const { return static_cast<int32_t>(m_levels.size()); }
    int32_t GetXP(int32_t level) const { return At(level).xp; }
    const std::vector<BoostEffectConfig>& GetEffects(int32_t level) const { return At(level).effects; }
    const std::vector<CoalitionTroopConfig>& GetCoalitionTroops(int32_t level) const { return At(level).troops; }
    TagEnum GetCoalitionTroopType(int32_t level) const { return FirstTroop(level).type; }
    int32_t GetCoalitionTroopAmount(int32_t level) const { return FirstTroop(level).amount; }

    // Research, with the home player's bonuses
    double GetResearchTime(int32_t level) const;  // seconds
    float GetResearchTimeScale(int32_t level) const { return At(level).timeScale; }
    TagEnum GetResearchResourceKey(int32_t level) const { return At(level).resourceKey; }
    int32_t GetResearchResourceAmount(int32_t level) const;
    int32_t GetOriginalResearchResourceAmount(int32_t level) const { return At(level).originalAmount; }
    int32_t GetResearchPercentDiscount(int32_t level) const;

    TagEnum offensiveSpellKey;
    std::vector<TagEnum> coalitionTroopTypes;  // of all levels, each once

  private:
    struct Level {
        int32_t xp = 0;
        TagEnum resourceKey{};
        int32_t amount = 0, originalAmount = 0;
        float time = 0, timeScale = 1;
        std::vector<BoostEffectConfig> effects;
        std::vector<CoalitionTroopConfig> troops;
    };
    static Level ReadLevel(const BXmlNode& node);
    const Level& At(int32_t level) const;
    CoalitionTroopConfig FirstTroop(int32_t level) const;

    std::vector<Level> m_levels;
};

}  // namespace game
