#pragma once

#include <cstdint>
#include <string_view>

#include "engine/Pending.h"

namespace game {

// A log of what a battle did in each step, which shows where its replay goes another way.
struct ReplayTester {
    PENDING("replays: the log that compares them with their battles");
    static void RecordReplayCall(std::string_view, std::string_view) {}  // id, message
    static void RecordPositionHash(int32_t /*step*/) {}
};

}  // namespace game
