#pragma once

#include <string_view>

#include "engine/Pending.h"

namespace game {

// A time during which the configuration makes something cheaper or faster.
struct ConfigEventConfig {
    PENDING("promotions: events of the configuration");
    static bool IsConfigEventActive(std::string_view id) { return id.empty(); }  // what names none waits for none
};

}  // namespace game
