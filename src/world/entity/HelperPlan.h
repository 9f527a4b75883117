#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "world/entity/HelperOrder.h"

namespace game {

class EntityConfig;
class EntityController;

// Lists the helpers that all entities of a kind have and, for each turn, the helpers that override its hook. Helpers
// are stored in the order of Made(); a place is an index into it.
class HelperPlan {
  public:
    HelperPlan(const EntityConfig& config, bool moves);

    const std::vector<HelperKind>& Made() const { return m_made; }
    // -1 when its entities have no such helper.
    int PlaceOf(HelperKind kind) const { return m_place[static_cast<size_t>(kind)]; }
    std::span<const uint8_t> Places(HelperOrder::Turn turn) const {
        const uint16_t* start = &m_starts[static_cast<size_t>(turn)];
        return {m_turns.data() + start[0], m_turns.data() + start[1]};
    }
    // The helpers whose SimTick also runs away from home.
    std::span<const uint8_t> TickPlacesAway() const { return m_ticksAway; }
    // True if all of TickPlacesAway() can report that they are idle, and do so for this entity.
    bool MaySleepAway(const EntityController& entity) const;

  private:
    std::vector<HelperKind> m_made;
    std::array<int8_t, HELPER_KIND_COUNT> m_place;
    std::vector<uint8_t> m_turns;  // one list after the other
    std::array<uint16_t, HelperOrder::TURN_COUNT + 1> m_starts{};
    std::vector<uint8_t> m_ticksAway;
    bool m_allTellIdle = false;
};

}  // namespace game
