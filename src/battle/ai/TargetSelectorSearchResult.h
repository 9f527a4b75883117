#pragma once

#include <functional>
#include <vector>

#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
struct FloodNode;

// A target selector's answer. It is empty when nothing was found, and valid only during the completion's call.
struct TargetSelectorSearchResult {
    using Completion = std::function<void(const TargetSelectorSearchResult&)>;

    EntityController* target = nullptr;
    EntityController* originalNonWallTarget = nullptr;  // what the unit wanted, when the target is a wall in its way
    std::vector<engine::Vector3> path;
    std::vector<engine::Ref<EntityController>> gatesOnPath;  // one entry for each gate cell

    void AddGateOf(const FloodNode& node);  // does nothing unless the node is flagged as a gate
};

}  // namespace game
