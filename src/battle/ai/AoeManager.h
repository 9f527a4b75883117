#pragma once

#include "engine/Pending.h"

namespace game {

class EntityController;

// Effects that reach over an area.
struct AoeManager {
    PENDING("battles: area effects");
    static void Reset() {}
    static void RegisterAoeReceiver(EntityController&, EntityController&) {}  // source, unit
    static void UnregisterAoeReceiver(EntityController&, EntityController&) {}
    static void UnregisterAoeSource(EntityController&) {}
};

}  // namespace game
