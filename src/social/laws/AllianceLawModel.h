#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "social/laws/AllianceLaw.h"

namespace game {

class JsonValue;

// How far an alliance has come with a law.
struct AllianceLawModel {
    int32_t Progress = 0;  // points of all levels together

    // After the first sync the progress is only raised: a reply may be older than the player's latest contributions.
    void LoadData(const JsonValue& data, bool isFirstSync);
    JsonValue GetDataForReplay() const;
};

// Indexed by law; a locked law has no value.
using AllianceLawModels = std::array<std::optional<AllianceLawModel>, ALLIANCE_LAW_COUNT>;

}  // namespace game
