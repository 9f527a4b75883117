#pragma once

#include <string>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// The nations.
struct NationConfig {
    PENDING("nations");
    static std::string GetDisplayName(TagEnum nation) { return ToText(nation); }
};

}  // namespace game
