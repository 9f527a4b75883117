#pragma once

#include <cstdint>

namespace game {

class EntityController;
enum class TagEnum : uint16_t;

// The percentage bonuses of blessings, wonders and event passes in range of an entity.
struct BoostsInRange {
    int32_t boost = 0, wonder = 0, funky = 0;
    int32_t Sum() const { return boost + wonder + funky; }

    static BoostsInRange OfHarvest(const EntityController& generator, TagEnum resource);
    static int32_t GetAmount(const EntityController& entity, TagEnum key);  // sum of one effect over boosts in range
};

}  // namespace game
