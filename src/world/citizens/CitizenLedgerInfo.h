#pragma once

#include <cstdint>
#include <string_view>

namespace game {

class JsonValue;

// How many citizens a timed job holds, as the server keeps it. A job is known by its kind and its target.
struct CitizenLedgerInfo {
    enum class TargetType : int32_t { build, hunt, debris, mine, camp, wonder, expand, gather, hut, uni, exped };
    TargetType type{};
    int32_t id = 0;  // of the entity, the research or the expedition
    int32_t citizenUsed = 0;

    // A missing field is logged and stays 0.
    static CitizenLedgerInfo FromServer(const JsonValue& record);
    friend std::string_view ToText(TargetType type);
};

}  // namespace game
