/*
 * Offers static calls for selecting, moving and camera dampening by touch. Their bodies are empty
 * and share no state, so they may come in any order, and HasBeenIdle answers false each time.
 */
#pragma once

#include "config/GlobalVars.h"
#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// What a touch of the world means just now.
struct GameInputArbitrator {
    PENDING("touches of the world");
    static void Init() {}
    static void LateUpdate(float) {}
    static void ResetEverything() {}
    static void OnOpenWindow() {}
    static void EnableInput() {}
    static bool HasBeenIdle() { return false; }
    static void DoSelect(EntityController&, bool) {}
    static void DoUnselect(bool) {}
    static void DoMove(engine::Vector3, bool, bool) {}
    static void EnableCameraDampening() {}
    static void DisableCameraDampening() {}
    static void ShowKeyboard() {}
};

}  // namespace game
