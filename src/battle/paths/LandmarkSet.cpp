#include "battle/paths/LandmarkSet.h"

#include <memory>
#include <vector>

namespace game {

namespace {

constexpr FloodCell LANDMARK_CELLS[LandmarkSet::NUM_LANDMARKS] = {{59, 30}, {30, 59}, {0, 30}, {30, 0}};

// Dijkstra's algorithm over the whole grid, with a ring of buckets in place of a heap: only the costs are kept, so ties
// may fall either way. A cell taken too early is queued again when a cheaper way turns up, so any step costs give exact
// results. Only one flood runs at a time, so all landmarks share the memory.
struct LandmarkFlood {
    // A bucket is narrower than the cheapest usual step, and the ring is longer than the dearest.
    static constexpr uint32_t BUCKET_WIDTH = 128, BUCKET_COUNT = 256;
    struct Reached {
        int32_t index, cost;
    };

    using StepCosts = std::array<std::array<int32_t, 2>, FloodGrid::COUNT>;

    std::array<int32_t, FloodGrid::COUNT> cost;
    std::array<std::vector<Reached>, BUCKET_COUNT> buckets;
    size_t waiting = 0;  // in all buckets

    LandmarkFlood() {
        cost.fill(0);  // nothing is cheaper, so the border is never entered
    }

    void Reach(int32_t index, int32_t total) {
        cost[index] = total;
        buckets[static_cast<uint32_t>(total) / BUCKET_WIDTH % BUCKET_COUNT].push_back({index, total});
        ++waiting;
    }

    void Explore(Reached cell, const StepCosts& stepCosts) {
        if (cell.cost != cost[cell.index]) return;  // a cheaper way was found meanwhile
#pragma unroll
        for (const FloodGrid::Step step : FloodGrid::STEPS) {
            const int32_t next = cell.index + step.offset, total = cell.cost + stepCosts[next][step.isDiagonal];
            if (total < cost[next]) Reach(next, total);
        }
    }

    void Run(FloodCell from, const StepCosts& stepCosts) {
        for (int32_t x = 0; x < FloodCell::GRID_SIZE; ++x)
            std::fill_n(&cost[FloodGrid::IndexOf({x, 0})], FloodCell::GRID_SIZE, FloodNode::UNREACHED);
        Reach(FloodGrid::IndexOf(from), 0);
        for (uint32_t turn = 0; waiting > 0; ++turn) {
            std::vector<Reached>& bucket = buckets[turn % BUCKET_COUNT];
            for (size_t i = 0; i < bucket.size(); ++i) Explore(bucket[i], stepCosts);  // by index: the bucket may grow
            waiting -= bucket.size();
            bucket.clear();
        }
    }
};

}  // namespace

void LandmarkSet::MarkDirty() {
    if (m_numFlooded > 0) m_costs.fill({});
    mNumValidLandmarks = m_numFlooded = 0;
}

void LandmarkSet::PriceCells() {
    for (uint8_t x = 0; x < FloodCell::GRID_SIZE; ++x)
        for (uint8_t y = 0; y < FloodCell::GRID_SIZE; ++y) {
            FloodNode node{x, y};
            m_stepCosts[FloodGrid::IndexOf({x, y})] = {mCostFunction({node, false, true}),
                                                       mCostFunction({node, true, true})};
        }
}

void LandmarkSet::UpdateLandmark() {
    if (IsUpToDate()) return;
    if (mNumValidLandmarks == 0) PriceCells();  // the others follow within a few steps, and share the prices
    ++mNumValidLandmarks;
}

void LandmarkSet::FloodFromValidLandmarks() const {
    static const auto flood = std::make_unique<LandmarkFlood>();
    for (; m_numFlooded < mNumValidLandmarks; ++m_numFlooded) {
        flood->Run(LANDMARK_CELLS[m_numFlooded], m_stepCosts);
        for (int32_t index = 0; index < FloodGrid::COUNT; ++index) m_costs[index][m_numFlooded] = flood->cost[index];
    }
}

}  // namespace game
