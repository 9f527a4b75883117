#pragma once

#include <string>

#include "core/collections/SmallerDictionary.h"

namespace game {

class JsonValue;

// How long and how recently the player has looked at one offer. Times are seconds since 1970.
struct PopupInfo {
    using Map = SmallerDictionary<std::string, PopupInfo>;  // by the offer's hash

    double lastSeenTime;
    double viewLength = 0;  // seconds on the screen

    PopupInfo();             // seen now
    void UpdateSeenStats();  // shown again: what was seen too briefly begins anew
    void UpdateViewLength(float seconds) { viewLength += seconds; }
    bool HasBeenSeen() const;  // for long enough

    static JsonValue GetSaveObject(const Map& infos);  // a list
    static bool LoadObject(Map& infos, const JsonValue& save);
};

}  // namespace game
