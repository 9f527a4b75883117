/*
 * Converts between whole grid cells and game positions, and shifts the place where a unit stands
 * off the centre in cells marked as partial.
 */
#include "battle/paths/FloodNode.h"

#include "world/grid/UtilGrid.h"

namespace game {

FloodCell FloodCell::At(engine::Vector3 gamePosition) {
    return {World::GamePosToWorldPosX(gamePosition), World::GamePosToWorldPosY(gamePosition)};
}

engine::Vector3 FloodCell::GamePosition() const {
    return Util::WorldToGame(x, y);
}

engine::Vector3 FloodNode::StandingPlace() const {
    const engine::Vector3 center = Cell().GamePosition();
    return partial ? center + engine::Vector3(Util::GetPositionOffset(worldX, worldY)) : center;
}

}  // namespace game
