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

    // Later syncs only raise it: they may be older than what the player has contributed since.
    void LoadData(const JsonValue& data, bool isFirstSync);
    JsonValue GetDataForReplay() const;
};

// By law; empty for a locked one.
using AllianceLawModels = std::array<std::optional<AllianceLawModel>, ALLIANCE_LAW_COUNT>;

}  // namespace game
