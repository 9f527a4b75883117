#pragma once

#include <functional>
#include <string_view>

#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

// What is thrown or shot, on its way.
struct Projectile {
    PENDING("battles: projectiles; until they fly, they arrive at once");
    static void Fire(std::string_view /*animation*/, engine::Vector3 /*from*/, engine::Vector3 /*to*/,
                     const std::function<void()>& onArrival) {
        onArrival();
    }
};

}  // namespace game
