#pragma once

#include <cstdint>
#include <vector>

#include "core/io/JsonValue.h"

// The records of LocalData. FromJson returns false when a value doesn't fit its field.
namespace game {

// The alliance's laws as the player last saw them.
struct LastKnownAllianceLawData {
    static constexpr size_t LAWS = 37;

    int32_t LastKnownAllianceId = -1;
    int16_t LastKnownHighlightedLaw = -1;
    std::vector<JsonValue> LastKnownLaws = std::vector<JsonValue>(LAWS);  // a law's own record, or null
    bool NoKnownData = true;

    bool FromJson(const JsonValue& saved);
    JsonValue ToJson() const;
};

struct LastKnownRecruitFriendData {
    int64_t LastSeenRecruitTab = 0;

    bool FromJson(const JsonValue& saved);
    JsonValue ToJson() const;
};

}  // namespace game
