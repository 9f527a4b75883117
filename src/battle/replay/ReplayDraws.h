#pragma once

#include "core/random/UtilRandom.h"

namespace game {

// Passes the draws of the battle stream to the determinism log. While GlobalVars::ReplayRecordRands is on, a live battle
// also records them and its replay is served from the recording.
Util::BattleDrawRecorder& ReplayDraws();

}  // namespace game
