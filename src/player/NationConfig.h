#pragma once

#include <string>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// The nations.
struct NationConfig {
    PENDING("nations");
    static std::string GetDisplayName(TagEnum nation) { return ToText(nation); }
    // What the names of an entity's pictures begin with; empty for the common ones.
    static std::string GetBuildingArtSetPrefix(const EntityController&) { return {}; }
    static std::string GetArtSetPrefix(const EntityController&) { return {}; }
};

}  // namespace game
