#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace game {

class KRBStopWatch;

// Process-wide flags and values that their owners write at any time. Use them through GlobalVars.
struct GlobalVarsState {
#define STATE(type, name, start) inline static type name = start;
#define STATE_OBJECT(type, name, start) static type name;
#include "config/settings/State.inc"
#undef STATE
#undef STATE_OBJECT
};

}  // namespace game
