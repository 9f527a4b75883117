#pragma once

#include <string>

#include "engine/Pending.h"

namespace game {

class EntityController;

// Text that rises above an entity.
struct BubbleText {
    PENDING("texts that rise above entities");
    static void Fire(const std::string&, EntityController&) {}
};

}  // namespace game
