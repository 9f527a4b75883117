#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Pending.h"

namespace game {

struct AllianceLawLevelConfig {
    int32_t PointCostDelta = 0;  // on top of the levels before
};

// A law that the members of an alliance research together, level by level.
struct AllianceLawConfig {
    std::vector<AllianceLawLevelConfig> m_levels;

    PENDING("alliance laws: their texts and pictures");
    std::string GetDisplayName() const { return {}; }
    std::string GetDescription() const { return {}; }
    std::string GetLevelDescription(int /*level*/) const { return {}; }
    std::string GetSpriteId() const { return {}; }
    int GetMaxLevel() const { return static_cast<int>(m_levels.size()); }

    int GetLevelBasedOnTotalPoints(int64_t points) const {
        int level = 0;
        for (const AllianceLawLevelConfig& next : m_levels) {
            points -= next.PointCostDelta;
            if (points < 0) break;
            ++level;
        }
        return level;
    }
};

struct AllianceLawDataConfig {
    PENDING("alliance laws: their definitions");
    static const AllianceLawConfig* GetLawConfig(int /*lawId*/) { return nullptr; }
};

}  // namespace game
