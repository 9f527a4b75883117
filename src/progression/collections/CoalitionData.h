#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

class JsonValue;
class PlayerModel;

// The embassy's coalitions that are in force, as the server keeps them.
class CoalitionData {
  public:
    // A change of this device is on its way: the embassy waits for its answer.
    static inline bool deviceOwnerRequestInFlight = false;
    // "add" or "remove". The answer replaces the player's coalitions; without one they stay as they were.
    static void SendChange(const char* action, const PlayerModel& player, TagEnum coalition, int32_t coalitionLevel,
                           int32_t embassyLevel);

    void LoadData(const JsonValue& data);
    int32_t GetMaxActiveCoalitions() const { return m_maxActiveCoalitions; }
    const TagCounts& GetActiveCoalitionsAndLevels() const { return m_activeCoalitions; }

  private:
    TagCounts m_activeCoalitions;
    int32_t m_maxActiveCoalitions = 0;
};

}  // namespace game
