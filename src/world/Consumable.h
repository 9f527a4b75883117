#pragma once

#include <cstdint>
#include <string>

#include "config/TagEnum.h"
#include "core/KeyComparer.h"

namespace game {

// An item of the archive: a speed-up or a manual of one level.
struct Consumable {
    TagEnum id{};
    int32_t level = 1;

    bool operator==(const Consumable&) const = default;
    uint32_t GetHashCode() const { return CombineHashes(HashKey(id), HashKey(level)); }
    std::string GetSaveObject() const { return ToText(id) + "!" + std::to_string(level); }  // its inventory key
};

}  // namespace game
