#pragma once

#include <vector>

#include "engine/Math.h"

namespace game {

// The cells that a drag lays objects on: a straight line along one axis of the grid, from the one beside the anchor to
// the one nearest the finger.
struct DragLine {
    std::vector<engine::Vector3> points;
    engine::Vector3 end;  // one cell beyond the last point

    static DragLine Make(engine::Vector3 anchor, engine::Vector3 dragged);  // dragged away from the anchor
};

}  // namespace game
