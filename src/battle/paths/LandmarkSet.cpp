#include "battle/paths/LandmarkSet.h"

#include <algorithm>
#include <span>
#include <vector>

namespace game {

namespace {

constexpr FloodCell LANDMARK_CELLS[LandmarkSet::NUM_LANDMARKS] = {{59, 30}, {30, 59}, {0, 30}, {30, 0}};

// Dijkstra's algorithm over the whole grid, with a ring of buckets in place of a heap: only the costs are kept, so ties
// may fall either way. A cell taken too early is queued again when a cheaper way turns up, so any step costs give exact
// results. Only one flood runs at a time, so all landmarks share the memory.
class FloodQueue {
  public:
    void Reach(std::span<int32_t> cost, int32_t index, int32_t total) {
        cost[index] = total;
        m_buckets[static_cast<uint32_t>(total) / BUCKET_WIDTH % BUCKET_COUNT].push_back({index, total});
        ++m_waiting;
    }

    template <class StepCosts>
    void Run(std::span<int32_t> cost, const StepCosts& stepCosts) {
        for (uint32_t turn = 0; m_waiting > 0; ++turn) {
            std::vector<Reached>& bucket = m_buckets[turn % BUCKET_COUNT];
            for (size_t i = 0; i < bucket.size(); ++i) Explore(cost, bucket[i], stepCosts);  // the bucket may grow
            m_waiting -= bucket.size();
            bucket.clear();
        }
    }

  private:
    // A bucket is narrower than the cheapest usual step, and the ring is longer than the dearest.
    static constexpr uint32_t BUCKET_WIDTH = 128, BUCKET_COUNT = 256;
    struct Reached {
        int32_t index, cost;
    };

    template <class StepCosts>
    void Explore(std::span<int32_t> cost, Reached cell, const StepCosts& stepCosts) {
        if (cell.cost != cost[cell.index]) return;  // a cheaper way was found meanwhile
#pragma unroll
        for (const FloodGrid::Step step : FloodGrid::STEPS) {
            const int32_t next = cell.index + step.offset, total = cell.cost + stepCosts[next][step.isDiagonal];
            if (total < cost[next]) Reach(cost, next, total);
        }
    }

    std::array<std::vector<Reached>, BUCKET_COUNT> m_buckets;
    size_t m_waiting = 0;  // in all buckets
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

// A fallen wall makes some cells cheaper. All other ways stay, so it is enough to go on from beside these cells. The
// border costs nothing, and so is never entered.
void LandmarkSet::Flood::Update(FloodCell from, const StepCosts& prices) {
    static auto* queue = new FloodQueue;
    static std::vector<int32_t> s_cheaper;
    s_cheaper.clear();
    bool isAnyDearer = false;
    for (int32_t index = 0; index < FloodGrid::COUNT && !isAnyDearer; ++index) {
        const auto &now = prices[index], &before = stepCosts[index];
        if (now == before) continue;
        isAnyDearer = now[0] > before[0] || now[1] > before[1];
        s_cheaper.push_back(index);
    }
    stepCosts = prices;
    if (isAnyDearer) {
        for (int32_t x = 0; x < FloodCell::GRID_SIZE; ++x)
            std::fill_n(&cost[FloodGrid::IndexOf({x, 0})], FloodCell::GRID_SIZE, FloodNode::UNREACHED);
        queue->Reach(cost, FloodGrid::IndexOf(from), 0);
    } else {
        for (const int32_t index : s_cheaper)
            for (const FloodGrid::Step step : FloodGrid::STEPS)
                if (const int32_t next = index + step.offset; FloodGrid::CellOf(next).IsValid())
                    queue->Reach(cost, next, cost[next]);
    }
    queue->Run(cost, stepCosts);
}

void LandmarkSet::FloodFromValidLandmarks() const {
    for (; m_numFlooded < mNumValidLandmarks; ++m_numFlooded) {
        Flood& flood = m_floods[m_numFlooded];
        flood.Update(LANDMARK_CELLS[m_numFlooded], m_stepCosts);
        for (int32_t index = 0; index < FloodGrid::COUNT; ++index) m_costs[index][m_numFlooded] = flood.cost[index];
    }
}

}  // namespace game
