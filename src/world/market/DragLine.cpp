/*
 * Turns a free drag into a straight row of cells along the grid axis nearest to its direction.
 */
#include "world/market/DragLine.h"

#include <cmath>

#include "world/grid/UtilGrid.h"

namespace game {

DragLine DragLine::Make(engine::Vector3 anchor, engine::Vector3 dragged) {
    static constexpr engine::Vector3 AXES[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    const engine::Vector3 way = dragged - anchor;
    // Exactly between two axes it is the one along x.
    const int quarter = engine::RoundHalfEven(std::atan2(way.y, way.x) / (engine::PI / 2));
    // The quarter runs from -2 to 2, and adding 4 keeps the index from going negative: straight
    // down gives -1, so index 3, which is {0, -1}.
    const engine::Vector3 axis = AXES[(quarter + 4) % 4];
    const engine::Vector3 start = anchor + axis;
    // The full length of the drag counts, not just its part along the axis. From (5, 5) to (8, 5)
    // the length is 3, the end is (9, 5) and the points are x = 6, 7 and 8. With no drag at all,
    // end and start coincide and the line is empty.
    DragLine line{.points = {}, .end = Util::ClampV3(anchor + axis * (way.Length() + 1), 1)};
    const int count = engine::RoundDown(engine::Vector3::Distance(line.end, start));
    for (int i = 0; i < count; ++i) line.points.push_back(start + axis * static_cast<float>(i));
    return line;
}

}  // namespace game
