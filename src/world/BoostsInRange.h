#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

class EntityController;
enum class TagEnum : uint16_t;

// What blessings, wonders and event passes that reach an entity add to it, in percent.
struct BoostsInRange {
    int32_t boost = 0, wonder = 0, funky = 0;
    int32_t Sum() const { return boost + wonder + funky; }

    PENDING("boosts and wonders: what those in range add");
    static BoostsInRange OfHarvest(const EntityController&, TagEnum) { return {}; }
    static int32_t GetAmount(const EntityController&, TagEnum) { return 0; }
    static int32_t GetBurjAlArabHouseBonus() { return 0; }  // how much sooner upgrades of what is built end
    static void ProcessWonderPower(TagEnum, int32_t) {}     // wonders add their share of what was harvested
};

}  // namespace game
