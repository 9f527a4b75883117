#pragma once

#include "core/collections/KeyComparer.h"
#include "world/entity/EntityController.h"

namespace game {

// Compares entities by kind and unique id, so that an entity is found in a map again after it was reloaded.
struct IdEqualityComparer {
    using Ref = EntityController::Ref;

    uint32_t GetHashCode(const Ref& entity) const {
        return entity ? static_cast<uint32_t>(entity->entityId) * 397u ^ static_cast<uint32_t>(entity->uniqueId()) : 0;
    }
    bool Equals(const Ref& a, const Ref& b) const {
        return a == b || (a && b && a->entityId == b->entityId && a->uniqueId() == b->uniqueId());
    }
};

}  // namespace game
