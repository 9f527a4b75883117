#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/BXmlNode.h"
#include "config/tags/TagEnum.h"

namespace game {

// One effect of using an item.
struct ItemEffect {
    TagEnum tag{};    // spawn_troop, upgrade_building …
    TagEnum extra{};  // the kind that the effect applies to
    int32_t amount = 0;
    // Restrict a random artifact, with the names that the museum uses. "ALL" leaves the choice to the server.
    std::string artifactCategory = "ALL", artifactQuality = "ALL", wing = "ALL";
    int32_t artifactLevel = 1;
};

// An item that the player holds in the inventory.
class ItemHelperConfig {
  public:
    explicit ItemHelperConfig(const BXmlNode& node);
    const ItemEffect* SingleEffect() const { return effects.size() == 1 ? &effects[0] : nullptr; }

    std::vector<ItemEffect> effects;
};

}  // namespace game
