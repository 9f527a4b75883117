/*
 * Answers two kinds of question about walls: which pieces stand next to an entity, and how a unit
 * may move around a piece. The look-ups turn an offset in footprints into a place in the world,
 * adding the group's origin for parts of a bastion, and search there by tag. The movement
 * functions see a piece as thin lines through its centre, laid out by its WallType, and compare on
 * which side of them two points lie. They rely on the type being up to date, so changed walls must
 * be redrawn through UpdateWallsAround.
 */
#include "world/walls/UtilWalls.h"

#include <algorithm>
#include <cmath>

#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"

namespace game {

namespace {

// The parts' positions are relative to the bastion, so its own position is added before the
// comparison, which is exact.
EntityController* FindBastionWall(const EntityController& bastion, engine::Vector3 place) {
    for (const EntityController::Ref& part : bastion.GetGroupObjects())
        if (part && part->HasTag(TagEnum::bastion_wall) &&
            part->isobody->position() + bastion.isobody->position() == place)
            return part.Get();
    return nullptr;
}

// The neighbouring cell that is nearest on the mover's side of a piece: -1, 0 or 1 along each axis.
engine::Vector2 DirectionOffWall(engine::Vector3 position, engine::Vector3 wall, WallType type) {
    constexpr engine::Vector2 UP{0, 1}, DOWN{0, -1}, LEFT{-1, 0}, RIGHT{1, 0};
    const bool right = position.x > wall.x, above = position.y > wall.y;
    const engine::Vector2 sideways = right ? RIGHT : LEFT, upOrDown = above ? UP : DOWN, corner = sideways + upOrDown;
    // Where two directions lead away, the offsets within the cell decide. For type N at (4, 4),
    // the point (4.2, 4.3) goes up because 0.2 <= 0.3, and (4.3, 4.2) goes right. The point (3.8,
    // 3.8) lies inside the corner and leaves diagonally, to the left and down.
    const float fx = std::abs(std::fmod(position.x, 1.0f)), fy = std::abs(std::fmod(position.y, 1.0f));
    switch (type) {
        case WallType::NE:
            return upOrDown;
        case WallType::NW:
            return sideways;
        case WallType::N:
            return above && (!right || fx <= fy) ? UP : right ? RIGHT : corner;
        case WallType::S:
            return !above && (right || fx > fy) ? DOWN : !right ? LEFT : corner;
        case WallType::E:
            // Below the piece the fraction of y falls from 1 as the distance grows, so 1 - fy is
            // the distance. With the piece at (4, 4), the point (4.1, 3.8) compares 0.1 with 0.2
            // and goes down, while (4.2, 3.9) compares 0.2 with 0.1 and goes right.
            return !above && (!right || fx <= 1 - fy) ? DOWN : right ? RIGHT : corner;
        case WallType::W:
            return above && (right || fy > 1 - fx) ? UP : !right ? LEFT : corner;
        case WallType::X:
            return corner;
        case WallType::NE_T:
            // The arm towards +x divides the right side in two, so a unit there leaves diagonally,
            // within its own quadrant. The left side is undivided.
            return right ? corner : LEFT;
        case WallType::NW_T:
            return above ? corner : DOWN;
        case WallType::SE_T:
            return above ? UP : corner;
        case WallType::SW_T:
            return right ? RIGHT : corner;
        case WallType::NONE:
            break;
    }
    return {};
}

}  // namespace

engine::Vector3 Util::GetAdjacentPoint(int posX, int posY, const EntityController& ec) {
    const engine::Vector3 place = ec.isobody->position(), box = ec.isobody->box();
    return {place.x + box.x * static_cast<float>(posX), place.y + box.y * static_cast<float>(posY)};
}

// Parts of a group hold positions relative to their parent; without this origin the look-ups would
// search near the world's zero point.
engine::Vector3 Util::GetGroupOrigin(const EntityController& ec) {
    const GroupChild& member = ec.GetGroupChild();
    return member.isChild && member.parent ? member.parent->isobody->position() : engine::Vector3();
}

EntityController* Util::GetAdjacentWall(const EntityController& ec, int posX, int posY, bool checkingGate) {
    const engine::Vector3 place = GetAdjacentPoint(posX, posY, ec) + GetGroupOrigin(ec);
    // The bastion is looked up first, and where one stands it alone decides the answer: a dead one
    // gives null, even if a wall could be found by its tag at the same place.
    EntityController* bastion = GetFirstBuildingByTagByLocation(TagEnum::bastion, place);
    EntityController* found = bastion ? bastion : GetFirstBuildingByTagByLocation(TagEnum::wall, place);
    if (!found || found->IsDead()) return nullptr;
    if (!bastion) return found;
    if (EntityController* wall = FindBastionWall(*bastion, place)) return wall;
    return checkingGate ? bastion : nullptr;
}

Util::AdjacentWalls Util::GetAdjacentWalls(const EntityController& ec, bool checkingGate) {
    AdjacentWalls neighbours;
    std::ranges::transform(WALL_DIRECTIONS, neighbours.begin(),
                           [&](WallDirection way) { return GetAdjacentWall(ec, way.x, way.y, checkingGate); });
    return neighbours;
}

EntityController* Util::GetWallOrGateOnly(const EntityController& ec, int posX, int posY) {
    const engine::Vector3 place = GetAdjacentPoint(posX, posY, ec) + GetGroupOrigin(ec);
    EntityController* found = GetFirstBuildingByTagByLocation(TagEnum::wall, place, TagEnum::bastion);
    return found && !found->IsDead() ? found : nullptr;
}

engine::Vector3 Util::GetFirstPositionFromWall(engine::Vector3 position, bool gatesAsWalls) {
    const EntityController* wall = World::GetEntityWithTag(position, TagEnum::wall);
    if (!wall || (wall->IsGate() && !gatesAsWalls)) return position;
    return GetFirstPositionFromWall(position, wall->isobody->position(), wall->GetWallType());
}

engine::Vector3 Util::GetFirstPositionFromWall(engine::Vector3 position, engine::Vector3 wall, WallType type) {
    // Goes one cell along the axis and then 0.4 back towards the wall, so the unit ends up just
    // across the shared edge and not in the middle of the next cell. An axis without a direction
    // keeps its coordinate.
    const auto justInside = [](float coordinate, float direction) {
        return direction == 0 ? coordinate : Clamp(coordinate + direction, 1) - direction * 0.4f;
    };
    const engine::Vector2 direction = DirectionOffWall(position, wall, type);
    return {justInside(position.x, direction.x), justInside(position.y, direction.y), position.z};
}

bool Util::CanMoveThroughWall(engine::Vector3 position, engine::Vector3 nextLocation, const EntityController& wall,
                              bool gatesAsWalls) {
    // A gate that isn't treated as a wall lets the step through whether it is open or closed.
    if (wall.IsDead() || (wall.IsGate() && !gatesAsWalls)) return true;
    return CanMoveThroughWall(position, nextLocation, wall.isobody->position(), wall.GetWallType());
}

bool Util::CanMoveThroughWall(engine::Vector3 position, engine::Vector3 nextLocation, engine::Vector3 wall,
                              WallType type) {
    const engine::Vector3 p = position - wall, n = nextLocation - wall;
    // From p.x = 0.3, a step to n.x = 0 keeps the side and one to n.x = -0.1 doesn't.
    const bool keepsSideInX = p.x > 0 ? n.x >= 0 : n.x <= 0, keepsSideInY = p.y > 0 ? n.y >= 0 : n.y <= 0;
    // A corner encloses one quadrant; (x, y) points away from it.
    const auto keepsSideOfCorner = [&](float x, float y) {
        // Type N passes (1, 1). From (-0.2, -0.3), inside the corner, a step to (0.1, -0.3) is
        // refused, because both coordinates must stay at or below 0. From outside it is enough
        // that one of them is at or above 0, so a unit can walk round the corner.
        return p.x * x > 0 || p.y * y > 0 ? n.x * x >= 0 || n.y * y >= 0 : n.x * x <= 0 && n.y * y <= 0;
    };
    switch (type) {
        case WallType::NE:
            return keepsSideInY;
        case WallType::NW:
            return keepsSideInX;
        case WallType::N:
            return keepsSideOfCorner(1, 1);
        case WallType::S:
            return keepsSideOfCorner(-1, -1);
        case WallType::E:
            return keepsSideOfCorner(1, -1);
        case WallType::W:
            return keepsSideOfCorner(-1, 1);
        case WallType::X:
            return keepsSideInX && keepsSideInY;
        case WallType::NE_T:
            // The run along y blocks at any height, but the arm exists only towards +x, so y
            // matters only there. A step from (-0.2, 0.3) to (-0.2, -0.1) is free; one from (0.2,
            // 0.3) to (0.2, -0.1) is refused.
            return p.x < 0 ? n.x <= 0 : n.x >= 0 && keepsSideInY;
        case WallType::NW_T:
            return p.y < 0 ? n.y <= 0 : n.y >= 0 && keepsSideInX;
        case WallType::SE_T:
            return p.y > 0 ? n.y >= 0 : n.y <= 0 && keepsSideInX;
        case WallType::SW_T:
            return p.x > 0 ? n.x >= 0 : n.x <= 0 && keepsSideInY;
        // WallHelper gives NONE to a piece with fewer than two neighbours, so such a piece blocks
        // no step.
        case WallType::NONE:
            break;
    }
    return true;
}

void Util::UpdateWallAt(engine::Vector3 point, bool forceUpdate, TagEnum tag) {
    const World::EntityList pieces = GetBuildsByTagByLocation(tag, point);
    for (const World::EntityRef& piece : pieces->List) {
        if (!piece) continue;
        if (forceUpdate)
            piece->ForcedUpdateDisplay();
        else
            piece->UpdateDisplay(false);
    }
}

void Util::UpdateWallsAround(const EntityController& ec, engine::Vector3 position, bool forceUpdate, TagEnum tag) {
    // This has to be tested before the group's origin is added, or the marker value would no
    // longer match.
    if (position == IsoBody::NOT_PLACED_POSITION) return;
    const engine::Vector3 place = position + GetGroupOrigin(ec), box = ec.isobody->box();
    UpdateWallAt(place, forceUpdate, tag);
    for (const auto [x, y] : WALL_DIRECTIONS)
        UpdateWallAt(place + engine::Vector3(box.x * static_cast<float>(x), box.y * static_cast<float>(y)), forceUpdate,
                     tag);
}

}  // namespace game
