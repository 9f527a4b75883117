#pragma once

#include <cstdint>

#include "config/TagEnum.h"
#include "engine/Math.h"
#include "engine/Pending.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;

// Effects by name.
struct ParticleEffectsMgr {
    PENDING("effects by name");
    static void Play(TagEnum, engine::Vector3, int32_t) {}
    // On an entity: the effect's object, or null when none is played. An unforced one may be left out for speed.
    static engine::SceneObject* Play(TagEnum, EntityController&, bool force = false) {
        (void)force;
        return nullptr;
    }
    static void Stop(engine::SceneObject&) {}  // lets it run out
    static void PlayLoopedParticle(TagEnum, EntityController&) {}
    static void StopLoopedParticle(TagEnum, EntityController&) {}
    static void PlayResourceStolen(TagEnum, float, EntityController&) {}
    static void FixedUpdate() {}
    static void ClearAll() {}
};

}  // namespace game
