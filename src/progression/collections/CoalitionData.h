#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

class JsonValue;

// The embassy's coalitions that are in force, as the server keeps them.
class CoalitionData {
  public:
    static inline bool deviceOwnerRequestInFlight = false;
    PENDING("coalitions: activating them, and their effects");
    void LoadData(const JsonValue& data);
    int32_t GetMaxActiveCoalitions() const { return m_maxActiveCoalitions; }
    const TagCounts& GetActiveCoalitionsAndLevels() const { return m_activeCoalitions; }

  private:
    TagCounts m_activeCoalitions;
    int32_t m_maxActiveCoalitions = 0;
};

}  // namespace game
