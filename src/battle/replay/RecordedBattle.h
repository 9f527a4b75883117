#pragma once

#include <memory>
#include <optional>

#include "battle/replay/BattleTrace.h"
#include "core/io/JsonValue.h"

namespace game {

class Replay;

// A replay together with the trace of the live battle, for developers: `./play --replay FILE` plays such a file and
// compares every step.
struct RecordedBattle {
    static RecordedBattle OfCurrentBattle();  // needs ReplayTester's trace
    static std::optional<RecordedBattle> FromText(const std::string& text);
    std::string ToText() const;
    std::shared_ptr<Replay> MakeReplay() const;  // null, and logged, when the record can't be read

    JsonValue handle, record;
    BattleTrace trace;
};

}  // namespace game
