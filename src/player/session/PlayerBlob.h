#pragma once

#include <span>
#include <string_view>

namespace game {

class ClientModel;
class JsonValue;

// The saved player, entry by entry. Other versions and the server read it, too, so keys and forms must not change.
struct PlayerBlob {
    struct Occasion {
        bool savePlayerId = true;
        bool isWorldWar = false;  // the record of a defender in a world war
    };
    struct Entry {
        const char* key;
        JsonValue (*write)(const ClientModel& model, Occasion occasion);  // null: the entry is left out
        bool (*read)(ClientModel& model, const JsonValue& saved);         // false: damaged; none: read elsewhere
        bool isAlwaysWritten = false;                                     // as null, too
    };
    static std::span<const Entry> Entries();  // in the order of writing
    static const Entry* Find(std::string_view key);
};

}  // namespace game
