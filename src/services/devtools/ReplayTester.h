#pragma once

#include <string>
#include <string_view>

namespace game {

class BattleTrace;

// A log of what a battle did in each step. Put beside the log of its replay, it shows where the two part.
struct ReplayTester {
    static void ResetReplayCalls();  // a battle begins
    static void RecordReplayCall(std::string_view id, std::string_view message);
    static void RecordPositionHash();
    static std::string GetTable();  // CSV, with a column for each id
    static void LogReplayInfo();    // writes the table to a file or the server, and forgets it

    // Tests and the --replay option also keep the whole state of every step.
    static void EnableTrace(bool isOn);
    static BattleTrace* Trace();  // of the current or last battle; null while it is off
    static void RecordState();
};

}  // namespace game
