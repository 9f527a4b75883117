#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

class PlayerModel;

// A voyage that the port offers.
struct ExpeditionConfig {
    PENDING("expeditions: their definitions");
    static const ExpeditionConfig* Get(int32_t) { return nullptr; }
    int32_t GetCitizensWithBonus(const PlayerModel&) const { return citizens; }
    int32_t citizens = 0;
};

}  // namespace game
