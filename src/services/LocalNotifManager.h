#pragma once

#include "app/MainTypes.h"
#include "engine/Pending.h"

namespace game {

// Reminders that the device shows while the game is closed.
struct LocalNotifManager {
    PENDING("reminders: what is due while the player is away");
    static void OnGameStateChanged(GamePlayState, GamePlayState) {}
};

}  // namespace game
