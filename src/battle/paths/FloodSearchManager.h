#pragma once

#include "battle/paths/FloodSearcher.h"

namespace game {

class EntityController;

// Queues the path searches that units ask for during a fixed step, and runs them all near its end: a unit has its
// answer before its next tick. It also owns the landmarks, and brings at most one of them up to date in each step.
struct FloodSearchManager {
    // The request is dropped if its owner goes back to its pool first. If a cell lies outside the grid, the receiver is
    // called once, with null.
    static void Search(EntityController& owner, UnitNodeCostData costs, FloodCell start, FloodCell target,
                       FloodSearcher::Receiver receiver);
    static void ClearEntityRequests(const EntityController& requester);
    static void FixedUpdate();
    static void Reset();  // before a new world
    static void InitPool(int32_t searchers) { FloodSearcher::InitPool(searchers); }

    static void DirtyLandmarks(FloodSearchCategory category);
    static void DirtyAllLandmarks();  // a wall has fallen, or a battle begins
    static bool LandmarksEnabled();
    static void LandmarksEnabled(bool enabled);
    static const LandmarkSet* GetLandmarks(FloodSearchCategory category);  // null before its first search
};

}  // namespace game
