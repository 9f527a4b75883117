#pragma once

#include "core/collections/KeyComparer.h"
#include "world/entity/EntityController.h"

namespace game {

// Keys maps of entities by what they are, not by the object: a saved entity that was loaded anew is the same.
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
