#pragma once

#include <cstdint>

#include "engine/Math.h"

namespace game {

// The quarters around a land expansion, by their side of its centre.
enum class Quadrant : int32_t { One, Two, Three, Four };

struct ExpansionDisplayQuadrant {
    static constexpr engine::Vector3 Dimensions{3, 3, 1};
};

}  // namespace game
