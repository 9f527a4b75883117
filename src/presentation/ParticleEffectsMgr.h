#pragma once

#include <cstdint>

#include "config/TagEnum.h"
#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

// Effects by name.
struct ParticleEffectsMgr {
    PENDING("effects by name");
    static void Play(TagEnum, engine::Vector3, int32_t) {}
    static void FixedUpdate() {}
    static void ClearAll() {}
};

}  // namespace game
