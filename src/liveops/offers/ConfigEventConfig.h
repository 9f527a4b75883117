#pragma once

#include <string_view>

#include "engine/Pending.h"
#include "ui/speedups/ShowMeItem.h"

namespace game {

// A time during which the configuration makes something cheaper or faster.
struct ConfigEventConfig {
    PENDING("promotions: events of the configuration");
    static bool IsConfigEventActive(std::string_view id) { return id.empty(); }  // what names none waits for none
    static std::vector<ShowMeItem> GetShowMeTargets() { return {}; }  // of all running events, the dearest first
};

}  // namespace game
