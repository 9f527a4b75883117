#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class JsonValue;

// A troop kind with a count: what a building houses, or one entry of a training queue.
struct TroopData {
    // Larger counts come only from damaged or forged saves.
    static constexpr int32_t MAX_COUNT = 10'000;

    TagEnum Type{};
    int32_t Count = 0;

    int32_t Population() const;  // the housing of one unit at the player's level

    JsonValue GetSaveObject() const;
    void LoadObject(const JsonValue& save);  // an unknown kind reads as NULL_TAG, an unreadable count as 0
};

struct TroopBucket : TroopData {
    static JsonValue GetSaveObject(const std::vector<TroopBucket>& troopBuckets);
    static void LoadObject(std::vector<TroopBucket>& troopBuckets, const JsonValue& array);  // appends
};

}  // namespace game
