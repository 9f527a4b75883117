#pragma once

#include <cstdint>
#include <vector>

#include "config/bxml/BXmlNode.h"
#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// What one effect of an item does when the player uses it.
struct ItemEffect {
    PENDING("museum: which artifact an item brings");
    TagEnum tag{};    // spawn_troop, upgrade_building …
    TagEnum extra{};  // the kind that it is about
    int32_t amount = 0;
};

// An item that the player holds in the inventory.
class ItemHelperConfig {
  public:
    explicit ItemHelperConfig(const BXmlNode& node);
    const ItemEffect* SingleEffect() const { return effects.size() == 1 ? &effects[0] : nullptr; }

    std::vector<ItemEffect> effects;
};

}  // namespace game
