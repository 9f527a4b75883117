#pragma once

#include <functional>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"

namespace game {

class EntityController;

// Arrows, shells and rockets. A projectile deals no damage: it runs its callback once, when it hits, even if the target
// has died meanwhile. Hits are timed in fixed steps and come in the order of the launches, so that a replay repeats
// them. The picture flies by the frames' time and decides nothing. Places are iso positions.
struct Projectile {
    using Action = std::function<void()>;

    // A kind without a usable configuration is logged once, and hits unseen after half a second.
    static void Fire(TagEnum animationName, engine::Vector3 isoSrcLoc, engine::Vector3 isoDestLoc, Action OnComplete);
    static void Fire(TagEnum animationName, engine::Vector3 isoSrcLoc, EntityController& target, Action OnComplete);
    static void Fire(TagEnum animationName, engine::Vector3 isoSrcLoc, engine::Vector3 isoDestLoc,
                     EntityController* target, Action OnComplete);

    static void StepTick();            // once per fixed step, before the entities
    static void StopAllProjectiles();  // no callback runs
    static void FlushPool();           // destroys the pictures that aren't flying
    static void PreloadAnimation(TagEnum animationName);
};

}  // namespace game
