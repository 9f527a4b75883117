/*
 * Gives an entity a facing that callers can read, set and copy; for now each one faces e, and
 * RotateCoordinates hands back its cells unchanged.
 */
#pragma once

#include <vector>

#include "engine/Pending.h"
#include "world/EntityHelper.h"

namespace game {

// An entity that can face four ways.
class RotatableHelper : public EntityHelper {
  public:
    PENDING("rotation");
    using EntityHelper::EntityHelper;
    TagEnum GetOrientation() const { return TagEnum::e; }
    void SetOrientation(TagEnum) {}
    std::vector<engine::Vector2> RotateCoordinates(const std::vector<engine::Vector2>& cells) const { return cells; }
    void CopyOrientation(int, int, bool, bool) {}
};

}  // namespace game
