#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

#include "battle/paths/FloodNode.h"

namespace game {

class LandmarkSet;

// A best-first search over the grid. It doesn't decide when it is done: it hands each cell that it closes to a
// receiver, which may stop it, move its destination, and read the path back to the start.
//
//     const auto searcher = FloodSearcher::GetOne(costs);
//     searcher->Search(start, end, [&](FloodSearcher& s, FloodNode* node) {
//         if (!node || node->Cell() != end) return;
//         s.StopSearch();
//         for (const FloodNode* step : s.GetPath(*node)) ...
//     });
//
// The estimate is a Manhattan distance although diagonal steps are allowed, so a path is good but not always the
// cheapest.
class FloodSearcher {
  public:
    // The node is null when no cell is left; that call is the last one, unless it restarts the search.
    using Receiver = std::function<void(FloodSearcher&, FloodNode*)>;
    struct PutOneBack {
        void operator()(FloodSearcher* searcher) const;
    };
    using Lease = std::unique_ptr<FloodSearcher, PutOneBack>;  // goes back to the pool by itself

    static void InitPool(int32_t num);
    static Lease GetOne(UnitNodeCostData costs, const LandmarkSet* landmarks = nullptr);
    ~FloodSearcher();

    // Runs until the receiver stops it. If a cell lies outside the grid, the receiver is called once, with null. A
    // second search resumes the first; if its end is closed already, the receiver is called only with that node.
    void Search(FloodCell start, FloodCell end, const Receiver& receiver);

    // --- for the receiver
    void StopSearch() { m_searchFinished = true; }
    void Retarget(FloodCell end);                         // cells that are reached from now on aim there
    void Restart(FloodCell end, UnitNodeCostData costs);  // forgets everything, and begins again at the start
    void Classify(FloodNode& node);                       // sets the flags; the start cell is never priced otherwise
    FloodNode& GetNode(FloodCell cell);
    std::span<FloodNode* const> GetPath(const FloodNode& last);  // from the start; valid until the next call

  private:
    struct FloodGraph;

    FloodSearcher();
    void Reset();
    void OpenStart();
    void Explore(int32_t index);
    int32_t ApproximateCostToTarget(const FloodNode& node, int32_t index) const;

    std::unique_ptr<FloodGraph> m_floodGraph;
    UnitNodeCostData m_unitData;
    const LandmarkSet* m_landmarks = nullptr;
    FloodCell m_start, m_end;
    int32_t m_costPerCell = 0;  // of the estimate
    bool m_searchFinished = true;
};

}  // namespace game
