#pragma once

#include "engine/Pending.h"

namespace game {

class EntityController;

// Health bars above what fights.
struct HealthBarMgr {
    PENDING("battles: health bars");
    static void FixedUpdate() {}
    static void Hide(EntityController&) {}
};

}  // namespace game
