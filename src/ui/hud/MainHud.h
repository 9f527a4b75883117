#pragma once

#include "app/Main.h"

namespace game {
class PlayerModel;
}  // namespace game

namespace game::Main {

// HUD (MainHud.cpp).
void updateHud(PlayerModel* model);
void updateHudResourceValues(PlayerModel& model);
void SetLoadingScreenRetryText();

}  // namespace game::Main
