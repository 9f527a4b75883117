#pragma once

#include "engine/Pending.h"

namespace game {

class EntityController;

// Arrows to what needs the player outside the screen.
struct OffScreenNotifMgr {
    PENDING("arrows to what lies outside the screen");
    static void Init() {}
    static void Reset() {}
    static void OnUpdate() {}
    static void Register(EntityController&) {}  // one arrow for each kind of entity
    static void Deregister(EntityController&) {}
};

}  // namespace game
