#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/settings/Phases.h"

namespace game {

class KRBStopWatch;

// Process-wide flags and values that their owners write at any time.
namespace GlobalVars {

#define STATE(type, name, start) inline type name = start;
#define STATE_OBJECT(type, name, start) extern type name;
#include "config/settings/State.inc"
#undef STATE
#undef STATE_OBJECT

inline bool isInSoftReset() {
    return restartPhase != RestartPhase::None;
}
// True while a restart logs in and loads the configuration. What was loaded before is obsolete then.
inline bool isResetting() {
    return restartPhase == RestartPhase::LoginDue || restartPhase == RestartPhase::LoggingIn;
}
inline bool isInBattle() {
    return battlePhase >= BattlePhase::Raging && battlePhase <= BattlePhase::Finishing;
}
inline bool isInBattleCompletion() {
    return battlePhase >= BattlePhase::Finishing;
}

}  // namespace GlobalVars
}  // namespace game
