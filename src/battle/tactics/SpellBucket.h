#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class JsonValue;

// A number of tactics of one kind: in a queue, in the stronghold, or donated.
struct SpellBucket {
    TagEnum spellType{};
    int32_t count = 0;

    static JsonValue GetSaveObject(const std::vector<SpellBucket>& buckets);
    static void LoadObject(std::vector<SpellBucket>& buckets, const JsonValue& save);  // appends those of known kinds
};

}  // namespace game
