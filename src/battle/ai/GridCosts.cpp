/*
 * Prices one step of a flood search for each kind of ground unit. Each pricing function reads the
 * codes of the cell, sets flags on its node and picks a factor, which Price turns into a cost. The
 * codes are tested in a fixed order and the first match decides, so an expansion cell is never
 * priced as a wall. The flags matter beyond the price: target selectors read them afterwards, for
 * instance to reject a path with a wall on it.
 */
#include "battle/ai/GridCosts.h"

#include <algorithm>
#include <cmath>

#include "config/settings/GlobalVarsBuiltIns.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGrid.h"

namespace game::GridCosts {

namespace {

using Code = World::GridCode;

constexpr float DIAGONAL = 1.1423f;  // less than the square root of 2: troops like to cut across

int32_t CodesOf(const FloodNode& node) {
    return World::GetCodes(node.worldX, node.worldY);
}

int32_t Price(GridCostParameters step, int32_t factor, float diagonal) {
    const int32_t cost = GlobalVars::BASE_MOVE_COST * factor;
    return step.isDiagonal ? engine::RoundTowardZero(static_cast<float>(cost) * diagonal) : cost;
}

// Cutting across the rim of a building would graze its corner.
int32_t PriceAvoidingCorners(GridCostParameters step, int32_t factor) {
    // BuildingFactor must have set node.partial before this runs. On a rim a diagonal step costs
    // twice the usual 1.1423, thus 2.2846; straight steps cost no more than elsewhere.
    return Price(step, factor, step.node.partial ? 2 * DIAGONAL : DIAGONAL);
}

// Flags a building's cell, and returns the factor for its rim or its inside.
int32_t BuildingFactor(FloodNode& node, int32_t codes, int32_t rim, int32_t inside) {
    node.building = true;
    node.partial = (codes & Code::PartialBlocked) != 0;
    return node.partial ? rim : inside;
}

// Cells of the target's own building are priced as open ground, since the path has to lead up to
// it.
bool IsCellOf(const FloodNode& node, const engine::Ref<EntityController>& building) {
    return building && building == World::GetBuildingAt(node.worldX, node.worldY);
}

}  // namespace

Soldier Soldier::Of(const EntityController& unit, float distanceToTarget) {
    Soldier costs{1, unit.IsRangedUnit(), unit.isobody->box().x >= 2, unit.DoesSneakThroughGates()};
    if (distanceToTarget <= 1) return costs;
    // The distance to the power of 0.75. Square roots are exact on every system; std::pow is not.
    const double root = std::sqrt(static_cast<double>(distanceToTarget));
    // For a distance of 16 the root is 4 and its root is 2, which gives 8. A speed of 4 doubles
    // that to 16, so distant or fast units find walls dearer.
    costs.detour = static_cast<float>(root * std::sqrt(root)) * std::sqrt(unit.isobody->speed);
    return costs;
}

int32_t Soldier::operator()(GridCostParameters step) const {
    FloodNode& node = step.node;
    const int32_t codes = CodesOf(node);
    node.blocked = (codes & Code::Blocked) != 0;
    int32_t factor = 1;
    if (codes & Code::Expansion) {
        node.expansion = true;
        factor = 2;
    } else if (codes & Code::Gate) {
        node.gate = true;
        if (!sneaksThroughGates) factor = GetWallOrGateCost(step, TagEnum::gate_base);
    } else if (codes & Code::Wall) {
        factor = GetWallOrGateCost(step, TagEnum::wall);
    } else if (codes & Code::Building) {
        // Large units keep off the rims of buildings, but landmark costs ignore size.
        factor = BuildingFactor(node, codes, isLarge && !step.isComputingLandmark ? 5 : 1, 10);
    }
    return PriceAvoidingCorners(step, factor);
}

int32_t Soldier::GetWallOrGateCost(GridCostParameters step, TagEnum tag) const {
    constexpr float CHEAPEST = 2, DEAREST = 15, BASTION = 10;
    const EntityController* wall = World::GetFirstBuildingOfType(step.node.worldX, step.node.worldY, tag);
    // With no wall or gate found, the cell costs the same as open ground and isn't flagged.
    if (!wall) return 1;
    step.node.wall = true;
    // Landmark costs leave out everything that varies with the unit or the wall's attackers.
    if (step.isComputingLandmark) return static_cast<int32_t>(CHEAPEST);
    // The unit counts itself, which also rules out division by zero. Each attacker already at a
    // wall makes it cheaper and draws others to the same breach.
    const float attackers = static_cast<float>(wall->wallAttackerCount() + 1);
    const float effort = wall->HasTag(TagEnum::bastion) ? BASTION : detour * (isRanged ? 10.0f : 5.0f) / attackers;
    // Example: detour 8, a melee unit, three attackers already there and level 6 give 8 * 5 / 4 =
    // 10, then 10 + 2 - 3 = 9. With one attacker there the effort is 20, capped at 15, and the
    // factor is 14.
    const float factor = std::min(effort, DEAREST) + static_cast<float>(wall->GetLevel()) / 3 - 3;
    return engine::RoundDown(std::max(CHEAPEST, factor));
}

int32_t BatteringRam::operator()(GridCostParameters step) const {
    FloodNode& node = step.node;
    const int32_t codes = CodesOf(node);
    int32_t factor = 1;
    if (codes & Code::Expansion) {
        node.expansion = true;
        factor = 3;
    } else if (codes & (Code::Wall | Code::Gate)) {
        const EntityController* wall = World::GetWallAt(node.worldX, node.worldY);
        node.wall = true;
        // This is whole-number division: 5 with no attackers, 2 with one, 1 with two to four.
        factor = 5 / ((wall ? wall->wallAttackerCount() : 0) + 1);
    } else if ((codes & Code::Building) && !IsCellOf(node, currentTarget)) {
        factor = BuildingFactor(node, codes, 1, 10);
    }
    // Node.partial is set only for other buildings, so the steep diagonal doesn't apply to the
    // ram's own target.
    return Price(step, factor, node.partial ? 3.1423f : DIAGONAL);
}

int32_t Commando::operator()(GridCostParameters step) const {
    FloodNode& node = step.node;
    const int32_t codes = CodesOf(node);
    node.blocked = (codes & Code::Blocked) != 0;
    int32_t factor = 1;
    if (codes & Code::Expansion) {
        node.expansion = true;
        factor = 3;
    } else if (codes & Code::Gate) {
        node.gate = true;
    } else if (codes & Code::Wall) {
        node.wall = true;
        // A wall costs as much as 50 open cells, so nearly any way round is preferred. Gates keep
        // the factor 1.
        factor = 50;
    } else if ((codes & Code::Building) && !IsCellOf(node, currentTarget)) {
        factor = BuildingFactor(node, codes, 3, 10);
    }
    return Price(step, factor, DIAGONAL);
}

int32_t Defender(GridCostParameters step) {
    FloodNode& node = step.node;
    const int32_t codes = CodesOf(node);
    int32_t factor = 1;
    if (codes & Code::Expansion) {
        node.expansion = true;
        factor = 3;
    } else if (codes & Code::Gate) {
        node.gate = true;
    } else if (codes & Code::Wall) {
        node.wall = true;
        // The price only discourages walls. DefensiveSoldierTargetSelector is what refuses a path
        // that crosses one.
        factor = 50;
    } else if (codes & Code::Building) {
        factor = BuildingFactor(node, codes, 1, 50);
    }
    return PriceAvoidingCorners(step, factor);
}

int32_t SupplyWagon(GridCostParameters step) {
    FloodNode& node = step.node;
    const int32_t codes = CodesOf(node);
    node.blocked = (codes & Code::Blocked) != 0;
    int32_t factor = 1;
    if (codes & Code::Expansion) {
        // Unlike the other functions, this one prices expansion cells without flagging them.
        factor = 5;
    } else if (codes & Code::Wall) {
        node.wall = true;
        factor = 100;
    } else if (codes & Code::Building) {
        factor = BuildingFactor(node, codes, 2, 20);
    }
    return Price(step, factor, 1.15f);
}

}  // namespace game::GridCosts
