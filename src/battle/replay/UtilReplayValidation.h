#pragma once

#include <string>

namespace game {
class AttackHistoryData;
}

namespace game::Util {

// Compares the replay that has just ended with the record of the real battle, and logs one line either way. The line
// is also appended to output, unless that is null.
bool ValidateReplayResultsByAttackHistory(const AttackHistoryData* record, std::string* output);

// Timing lines for the log.
void WLogBattleStart(float searchTime);
void WLogBattleEnd();
void WLogReplayStart(float searchTime);
void WLogReplayEnd();

}  // namespace game::Util
