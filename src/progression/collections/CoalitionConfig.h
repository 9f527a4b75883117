#pragma once

#include "engine/Pending.h"

namespace game {

class JsonValue;

// What coalitions cost just now. The server sets the prices.
struct CoalitionConfig {
    PENDING("coalitions: their prices");
    static void GetFromServer(const JsonValue&) {}  // into the configuration in use
};

}  // namespace game
