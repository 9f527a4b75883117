/*
 * Looks up the gate building on a path cell flagged as a gate and adds it to the result's list; a
 * flagged cell without one is only logged.
 */
#include "battle/ai/TargetSelectorSearchResult.h"

#include "battle/paths/FloodNode.h"
#include "core/log/DBG.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGrid.h"

namespace game {

void TargetSelectorSearchResult::AddGateOf(const FloodNode& node) {
    if (!node.gate) return;
    if (EntityController* gate = World::GetFirstBuildingOfType(node.worldX, node.worldY, TagEnum::gate_base))
        gatesOnPath.emplace_back(gate);
    else
        DBG::Log("Missing gate", DBG::ERROR, DBG::Pathing);
}

}  // namespace game
