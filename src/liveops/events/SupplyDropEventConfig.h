#pragma once

#include <string>

#include "engine/Pending.h"

namespace game {

// An event in which supplies are dropped on the city.
struct SupplyDropEventConfig {
    PENDING("supply drops: their event, as the server announces it");
    std::string title;
};

}  // namespace game
