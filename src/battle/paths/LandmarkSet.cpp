#include "battle/paths/LandmarkSet.h"

#include <memory>

#include "battle/paths/OpenSet.h"

namespace game {

namespace {

constexpr FloodCell LANDMARK_CELLS[LandmarkSet::NUM_LANDMARKS] = {{59, 30}, {30, 59}, {0, 30}, {30, 0}};

// Dijkstra's algorithm over the whole grid. Only one runs at a time, so all landmarks share the memory.
struct LandmarkFlood {
    std::array<int32_t, FloodGrid::COUNT> cost;
    std::array<std::array<int32_t, 2>, FloodGrid::COUNT> stepCost{};  // straight, diagonal
    OpenSet open;

    void PriceCells(const UnitNodeCostData::CostFunction& costFunction) {
        cost.fill(0);  // nothing is cheaper, so the border is never entered
        for (uint8_t x = 0; x < FloodCell::GRID_SIZE; ++x)
            for (uint8_t y = 0; y < FloodCell::GRID_SIZE; ++y) {
                FloodNode node{x, y};
                const int32_t index = FloodGrid::IndexOf({x, y});
                stepCost[index][0] = costFunction({node, false, true});
                stepCost[index][1] = costFunction({node, true, true});
                cost[index] = FloodNode::UNREACHED;
            }
    }

    void Run(FloodCell from) {
        cost[FloodGrid::IndexOf(from)] = 0;
        open.UpdateOrAdd(FloodGrid::IndexOf(from), 0);
        while (!open.IsEmpty()) {
            const int32_t index = open.PopBest(), costHere = cost[index];
#pragma unroll
            for (const FloodGrid::Step step : FloodGrid::STEPS) {
                const int32_t next = index + step.offset, total = costHere + stepCost[next][step.isDiagonal];
                if (total >= cost[next]) continue;
                cost[next] = total;
                open.UpdateOrAdd(next, total);
            }
        }
    }
};

}  // namespace

void LandmarkSet::MarkDirty() {
    if (mNumValidLandmarks > 0) m_costs.fill({});
    mNumValidLandmarks = 0;
}

void LandmarkSet::UpdateLandmark() {
    if (IsUpToDate()) return;
    static const auto flood = std::make_unique<LandmarkFlood>();
    flood->PriceCells(mCostFunction);
    flood->Run(LANDMARK_CELLS[mNumValidLandmarks]);
    for (int32_t index = 0; index < FloodGrid::COUNT; ++index) m_costs[index][mNumValidLandmarks] = flood->cost[index];
    ++mNumValidLandmarks;
}

}  // namespace game
