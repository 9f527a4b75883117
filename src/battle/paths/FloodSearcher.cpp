/*
 * Runs best-first searches in pooled searchers, each of which keeps its graph for the next search.
 * A lease hands out a searcher with the unit's costs; the search opens the start, then in turn
 * closes the best open cell, shows it to the receiver and prices its neighbours. The receiver
 * steers the loop from inside that call, by stopping, retargeting or restarting it. When the lease
 * ends, the searcher is wiped and pooled again.
 */
#include "battle/paths/FloodSearcher.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

#include "battle/paths/LandmarkSet.h"
#include "battle/paths/OpenSet.h"
#include "config/settings/GlobalVarsBuiltIns.h"

namespace game {

namespace {

std::vector<std::unique_ptr<FloodSearcher>>& SearcherPool() {
    static std::vector<std::unique_ptr<FloodSearcher>> pool;
    return pool;
}

}  // namespace

struct FloodSearcher::FloodGraph {
    static constexpr int32_t NOT_PRICED = -1;
    static constexpr int16_t NO_PARENT = -1;

    struct Entry {
        FloodNode node;
        int32_t stepCost[2] = {NOT_PRICED, NOT_PRICED};  // straight, diagonal
    };

    // The border counts as closed from the outset, so Explore never enters it and its offsets
    // never leave the array. It is never reached either, so Clear leaves the mark alone.
    FloodGraph() {
        for (int32_t index = 0; index < FloodGrid::COUNT; ++index) {
            const FloodCell cell = FloodGrid::CellOf(index);
            entries[index].node = {static_cast<uint8_t>(cell.x), static_cast<uint8_t>(cell.y)};
            entries[index].node.visited = !cell.IsValid();  // the border
        }
    }

    // Only reached cells have changed.
    void Clear() {
        for (const int16_t index : std::span(reached).first(reachedCount)) {
            Entry& entry = entries[index];
            // The coordinates stay, but the prices go, as the next unit may pay others. Old
            // parents can stay, since Reach writes a cell's parent before GetPath follows it.
            entry = {{entry.node.worldX, entry.node.worldY}};
        }
        reachedCount = 0;
        open.Clear();
    }

    void Reach(int32_t index, int32_t cost, int32_t from, int32_t estimate) {
        FloodNode& node = entries[index].node;
        // Must come before the cost is set: UNREACHED is what marks a first visit, and so keeps a
        // cell from being listed twice.
        if (node.costFromStart == FloodNode::UNREACHED) reached[reachedCount++] = static_cast<int16_t>(index);
        node.costFromStart = cost;
        parent[index] = static_cast<int16_t>(from);
        open.UpdateOrAdd(index, cost + estimate);
    }

    std::array<Entry, FloodGrid::COUNT> entries;
    std::array<int16_t, FloodGrid::COUNT> parent{}, reached{};
    size_t reachedCount = 0;
    OpenSet open;
    std::vector<FloodNode*> path;
};

FloodSearcher::FloodSearcher() : m_floodGraph(std::make_unique<FloodGraph>()) {}

FloodSearcher::~FloodSearcher() = default;

void FloodSearcher::InitPool(int32_t num) {
    while (std::ssize(SearcherPool()) < num) SearcherPool().emplace_back(new FloodSearcher);
}

FloodSearcher::Lease FloodSearcher::GetOne(UnitNodeCostData costs, const LandmarkSet* landmarks) {
    InitPool(1);
    Lease searcher(SearcherPool().back().release());
    SearcherPool().pop_back();
    searcher->m_unitData = std::move(costs);
    searcher->m_landmarks = landmarks;
    return searcher;
}

void FloodSearcher::PutOneBack::operator()(FloodSearcher* searcher) const {
    searcher->Reset();
    SearcherPool().emplace_back(searcher);
}

void FloodSearcher::Reset() {
    m_floodGraph->Clear();
    m_unitData = {};
    m_searchFinished = true;
}

void FloodSearcher::Search(FloodCell start, FloodCell end, const Receiver& receiver) {
    if (!start.IsValid() || !end.IsValid()) return receiver(*this, nullptr);
    if (GetNode(end).visited) return receiver(*this, &GetNode(end));
    m_start = start;
    m_end = end;
    OpenStart();
    FloodGraph& graph = *m_floodGraph;
    while (!m_searchFinished) {
        if (graph.open.IsEmpty()) {
            // Stopped before the call, so that a Restart inside it can set the search going again.
            StopSearch();
            receiver(*this, nullptr);
            continue;  // after a restart
        }
        const int32_t index = graph.open.PopBest();
        FloodNode& node = graph.entries[index].node;
        node.visited = true;
        receiver(*this, &node);
        // A stopped search still explores this cell; otherwise a second search would find it
        // closed and its neighbours not opened from it.
        if (node.visited) Explore(index);  // not after a restart
    }
}

void FloodSearcher::OpenStart() {
    m_searchFinished = false;
    m_costPerCell = m_unitData.estimatesDistance ? GlobalVars::BASE_MOVE_COST : 0;
    const int32_t distance = std::abs(m_start.x - m_end.x) + std::abs(m_start.y - m_end.y);
    m_floodGraph->Reach(FloodGrid::IndexOf(m_start), 0, FloodGraph::NO_PARENT, distance * m_costPerCell);
}

void FloodSearcher::Explore(int32_t index) {
    FloodGraph& graph = *m_floodGraph;
    const int32_t costHere = graph.entries[index].node.costFromStart;
#pragma unroll
    for (const FloodGrid::Step step : FloodGrid::STEPS) {
        const int32_t next = index + step.offset;
        FloodGraph::Entry& entry = graph.entries[next];
        // No step of zero or more could improve such a neighbour, so it isn't even priced.
        if (entry.node.visited || entry.node.costFromStart <= costHere) continue;
        int32_t& stepCost = entry.stepCost[step.isDiagonal];
        // The price depends on the cell entered and the kind of step, not on the cell left, so two
        // prices serve all ways in.
        if (stepCost == FloodGraph::NOT_PRICED) stepCost = m_unitData.mCostFunction({entry.node, step.isDiagonal});
        const int32_t cost = costHere + stepCost;
        if (cost < entry.node.costFromStart) graph.Reach(next, cost, index, ApproximateCostToTarget(entry.node, next));
    }
}

inline int32_t FloodSearcher::ApproximateCostToTarget(const FloodNode& node, int32_t index) const {
    const int32_t distance = std::abs(node.worldX - m_end.x) + std::abs(node.worldY - m_end.y);
    int32_t estimate = distance * m_costPerCell * (node.expansion ? 2 : 1);
    if (!m_landmarks) return estimate;
    const LandmarkSet::Costs &toEnd = m_landmarks->GetCosts(FloodGrid::IndexOf(m_end)),
                             &toNode = m_landmarks->GetCosts(index);
    // The largest estimate wins. If the distance gives 700, a landmark that is 900 from the end
    // and 100 from this cell raises it to 800.
    for (int32_t i = 0; i < LandmarkSet::NUM_LANDMARKS; ++i) estimate = std::max(estimate, toEnd[i] - toNode[i]);
    return estimate;
}

void FloodSearcher::Retarget(FloodCell end) {
    // An invalid cell is ignored, since m_end indexes the landmark costs.
    if (end.IsValid()) m_end = end;
}

void FloodSearcher::Restart(FloodCell end, UnitNodeCostData costs) {
    // Reset comes first, as it drops the unit data and ends the search; OpenStart needs the new
    // costs and end, and clears the finished flag again. The start and the landmarks stay.
    Reset();
    m_unitData = std::move(costs);
    Retarget(end);
    OpenStart();
}

void FloodSearcher::Classify(FloodNode& node) {
    m_unitData.mCostFunction({node});
}

FloodNode& FloodSearcher::GetNode(FloodCell cell) {
    return m_floodGraph->entries[FloodGrid::IndexOf(cell)].node;
}

std::span<FloodNode* const> FloodSearcher::GetPath(const FloodNode& last) {
    FloodGraph& graph = *m_floodGraph;
    graph.path.clear();
    // An unreached cell may still hold its parent from an earlier search.
    if (last.costFromStart == FloodNode::UNREACHED) return {};
    for (int32_t index = FloodGrid::IndexOf(last.Cell()); index != FloodGraph::NO_PARENT; index = graph.parent[index])
        graph.path.push_back(&graph.entries[index].node);
    std::ranges::reverse(graph.path);
    return graph.path;
}

}  // namespace game
