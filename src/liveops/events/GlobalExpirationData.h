#pragma once

#include <string>

#include "app/Main.h"
#include "core/io/UtilJson.h"

namespace game {

// An item that ends at the same moment for all players, whenever they got it.
struct GlobalExpirationData {
    double expirationTimeSeconds = 0;
    std::string key{};  // of the item itself
    int32_t quantity = 1;

    // `value` is either a JSON map, or a text that contains one.
    static GlobalExpirationData GetFromInventory(const JsonValue& value, const std::string& baseKey) {
        const JsonValue record = value.AsText() ? Util::JsonDeserialize(*value.AsText()) : value;
        return {record["expirationTime"].ToDouble() / 1000, record["tag"].ToText(baseKey), record["quantity"].ToInt(1)};
    }

    double GetDurationAsMinutes() const { return (expirationTimeSeconds - Main::getTime()) / 60; }
};

}  // namespace game
