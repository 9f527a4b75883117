#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"
#include "core/collections/KeyComparer.h"
#include "core/collections/SmallerDictionary.h"
#include "core/io/JsonValue.h"

namespace game {

struct ConsumableConfig;

// An item of the archive: a speed-up or a manual of one level.
struct Consumable {
    using Counts = SmallerDictionary<Consumable, int32_t>;

    TagEnum id{};
    int32_t level = 1;

    bool operator==(const Consumable&) const = default;
    uint32_t GetHashCode() const { return CombineHashes(HashKey(id), HashKey(level)); }
    std::string GetSaveObject() const { return ToText(id) + "!" + std::to_string(level); }  // its inventory key
    static JsonValue GetSaveObject(const Counts& consumables);  // the format in which the server gets used items
    const ConsumableConfig* GetConfig() const;                  // null if unknown; the getters then return defaults
    TagEnum GetCategory() const;
    int32_t GetAmount() const;  // seconds, of a speed-up
    std::string GetSpriteName() const;
    std::string GetDisplayName() const;
    static bool IsListedBefore(const Consumable& first, const Consumable& second);  // by weight, then by level
};

}  // namespace game
