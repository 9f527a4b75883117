#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/settings/Phases.h"

namespace game {

class KRBStopWatch;

// Process-wide flags and values that their owners write at any time. Use them through GlobalVars.
struct GlobalVarsState {
#define STATE(type, name, start) inline static type name = start;
#define STATE_OBJECT(type, name, start) static type name;
#include "config/settings/State.inc"
#undef STATE
#undef STATE_OBJECT

    static bool isInSoftReset() { return restartPhase != RestartPhase::None; }
    // True while a restart logs in and loads the configuration. What was loaded before is obsolete then.
    static bool isResetting() {
        return restartPhase == RestartPhase::LoginDue || restartPhase == RestartPhase::LoggingIn;
    }
    static bool isInBattle() { return battlePhase >= BattlePhase::Raging && battlePhase <= BattlePhase::Finishing; }
    static bool isInBattleCompletion() { return battlePhase >= BattlePhase::Finishing; }
};

}  // namespace game
