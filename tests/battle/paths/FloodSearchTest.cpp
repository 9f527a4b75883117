/*
 * Checks the flood search and its landmarks against simpler ways to the same answer, then the
 * manager that queues requests. PlainSearch is the yardstick: it closes cells with a general heap
 * and no shortcuts, and the real searcher must close them in the same order. Landmarks that were
 * updated are compared with a set flooded from nothing. The queue tests share static state in
 * FloodSearchManager and GlobalVars::battlePhase, which the fixture puts back after each test.
 */
#include <gmock/gmock.h>

#include <random>
#include <set>

#include "battle/paths/FloodSearchManager.h"
#include "battle/paths/LandmarkSet.h"
#include "battle/paths/OpenSet.h"
#include "config/settings/GlobalVars.h"
#include "core/collections/BinaryTreePriorityQueue.h"
#include "world/EntityFixture.h"

namespace game {
namespace {

using testing::ElementsAre;

int32_t OpenGround(GridCostParameters step) {
    return step.isDiagonal ? 228 : 200;
}

// Dear cells and expansions, scattered by a hash.
int32_t RoughGround(GridCostParameters step) {
    // The unsigned product wraps and its top eight bits remain, so noise runs from 0 to 255. A
    // multiple of 11 marks an expansion and a multiple of 4 costs tenfold; 44 does both.
    const uint32_t noise = (step.node.worldX * 7919u + step.node.worldY * 104729u) * 2654435761u >> 24;
    // This writes into the searched node itself, so a search has to ask for the price before it
    // reads the flag.
    step.node.expansion = noise % 11 == 0;
    return OpenGround(step) * (noise % 4 == 0 ? 10 : 1);
}

// The search without any of its shortcuts, on the general heap. Returns the cells in the order of closing.
std::vector<int> PlainSearch(FloodCell start, FloodCell end, const LandmarkSet* landmarks) {
    struct Node : IWeightedObject {
        FloodNode cell;
        int32_t weight = 0;
        int32_t GetWeight() const override { return weight; }
        void SetWeight(int32_t value) override { weight = value; }
    };
    // One node for each cell, sized once: the heap holds pointers into this vector, which must not
    // grow.
    std::vector<Node> nodes(FloodGrid::COUNT);
    const auto open = BinaryTreePriorityQueue::GetOne();
    const auto at = [&nodes](FloodCell cell) -> Node& {
        Node& node = nodes[FloodGrid::IndexOf(cell)];
        node.cell.worldX = static_cast<uint8_t>(cell.x);
        node.cell.worldY = static_cast<uint8_t>(cell.y);
        return node;
    };
    at(start).cell.costFromStart = 0;
    open->Add(&at(start));
    std::vector<int> closed;
    while (closed.empty() || closed.back() != FloodGrid::IndexOf(end)) {
        FloodNode& best = static_cast<Node*>(open->PopBest())->cell;
        best.visited = true;
        closed.push_back(FloodGrid::IndexOf(best.Cell()));
        // The nine offsets run from (-1,-1) to (1,1). Even values of i are the diagonals, except
        // 4, which is the cell itself and is skipped as visited.
        for (int i = 0; i < 9; ++i) {
            const FloodCell cell{best.worldX + i / 3 - 1, best.worldY + i % 3 - 1};
            // IsValid has to come first, because at() indexes the vector and writes to the node.
            if (!cell.IsValid() || at(cell).cell.visited) continue;
            FloodNode& next = at(cell).cell;
            const int32_t cost = best.costFromStart + RoughGround({next, i % 2 == 0});
            // Reads the expansion flag that the price call just above has set. The estimate can
            // exceed the real cost: a diagonal neighbour of the end counts 400 on open ground but
            // costs 228. The order of closing therefore depends on this exact formula.
            int32_t estimate = (std::abs(cell.x - end.x) + std::abs(cell.y - end.y)) * (next.expansion ? 400 : 200);
            // What a landmark pays to the end, less what it pays to this cell, is a lower bound
            // for the way between them, and the greatest estimate wins. Without landmarks the loop
            // doesn't run.
            for (int l = 0; landmarks && l < LandmarkSet::NUM_LANDMARKS; ++l)
                estimate = std::max(estimate, landmarks->GetCosts(FloodGrid::IndexOf(end))[l] -
                                                  landmarks->GetCosts(FloodGrid::IndexOf(cell))[l]);
            // An equal cost changes nothing, so the first of two equally dear ways stays.
            if (cost >= next.costFromStart) continue;
            next.costFromStart = cost;
            open->UpdateOrAdd(&at(cell), cost + estimate);
        }
    }
    return closed;
}

struct FloodSearch : EntityFixture {
    FloodSearch()
        : EntityFixture(R"(<entities><entity id="soldier"><components>
        <component type="EntityController"/></components></entity></entities>)") {}
    // The manager and the phase are static and would otherwise carry requests or a phase into the
    // next test.
    ~FloodSearch() override {
        FloodSearchManager::Reset();
        GlobalVars::battlePhase = BattlePhase::Scouting;
    }

    // Notes the name when the search arrives, or "none".
    void Ask(EntityController& unit, const char* name, FloodCell to,
             FloodSearchCategory category = FloodSearchCategory::Invalid, std::function<void()> then = {}) {
        // The callback runs later, in FixedUpdate, so it copies its arguments. A null node passes
        // the first check and is noted as "none". The search is stopped before then() runs, since
        // that may ask again.
        FloodSearchManager::Search(unit, {category, &OpenGround}, {5, 5}, to, [=, this](auto& searcher, auto* node) {
            if (node && node->Cell() != to) return;
            searcher.StopSearch();
            answers.emplace_back(node ? name : "none");
            if (then) then();
        });
    }
    std::vector<std::string> answers;
};

TEST_F(FloodSearch, ClosesCellsInExactlyThePlainOrder) {
    LandmarkSet landmarks(&RoughGround);
    std::mt19937 random(7);
    const auto anyCell = [&random] {
        return FloodCell{static_cast<int>(random() % 60), static_cast<int>(random() % 60)};
    };
    for (int i = 0; i < 60; ++i) {
        // The first nine queries run before any refresh and the last one after six, so the order
        // is compared with landmarks in several states.
        if (i % 10 == 9) landmarks.UpdateLandmark();
        const FloodCell start = anyCell(), end = anyCell();
        std::vector<int> closed;
        FloodSearcher::GetOne({{}, &RoughGround}, &landmarks)->Search(start, end, [&](auto& searcher, auto* node) {
            closed.push_back(FloodGrid::IndexOf(node->Cell()));
            if (node->Cell() == end) searcher.StopSearch();
        });
        ASSERT_EQ(closed, PlainSearch(start, end, &landmarks)) << "query " << i;
    }
}

TEST_F(FloodSearch, LandmarksKnowEachChangeOfThePrices) {
    std::mt19937 random(3);
    std::set<int> walls;
    const auto anyCell = [&random] { return static_cast<int>(random() % FloodGrid::COUNT); };
    // Holds the walls by reference, so a LandmarkSet built with it sees each later change of the
    // set.
    const auto price = [&walls](GridCostParameters step) {
        return RoughGround(step) * (walls.contains(FloodGrid::IndexOf(step.node.Cell())) ? 3 : 1);
    };
    const auto floodAll = [](LandmarkSet& landmarks) {
        landmarks.MarkDirty();
        while (!landmarks.IsUpToDate()) landmarks.UpdateLandmark();
    };
    while (walls.size() < 800) walls.insert(anyCell());
    LandmarkSet landmarks(price);
    for (int round = 0; round < 12; ++round) {
        // Thirty walls fall in each round, 360 in all, so the 800 never run out and the remainder
        // is never taken by zero. Rounds 3, 7 and 11 also insert a cell, which mixes a possible
        // rise into the falling prices.
        for (int i = 0; i < 30; ++i) walls.erase(std::next(walls.begin(), static_cast<int>(random() % walls.size())));
        if (round % 4 == 3) walls.insert(anyCell());
        floodAll(landmarks);
        // A set without any past serves as the truth for the one that has lived through all the
        // changes.
        LandmarkSet anew(price);
        floodAll(anew);
        for (int cell = 0; cell < FloodGrid::COUNT; ++cell)
            ASSERT_EQ(landmarks.GetCosts(cell), anew.GetCosts(cell)) << "round " << round;
    }
}

TEST_F(FloodSearch, EndsByItselfWhenNoCellIsLeft) {
    int cells = 0, ends = 0;
    const auto searcher = FloodSearcher::GetOne({{}, &OpenGround});
    // The callback never stops the search, so all 60 x 60 cells are closed, followed by a single
    // call with null.
    searcher->Search({0, 0}, {3, 2}, [&](auto&, FloodNode* node) { ++(node ? cells : ends); });
    EXPECT_EQ(cells, 3600);
    EXPECT_EQ(ends, 1);

    searcher->Search({0, 0}, {3, 2}, [&](FloodSearcher& same, FloodNode* node) {  // closed already
        // From (0,0) to (3,2) it takes two diagonal steps and one straight one, 656 in all. The
        // path counts both ends and so has four cells.
        EXPECT_EQ(node->costFromStart, 200 + 2 * 228);
        EXPECT_EQ(same.GetPath(*node).size(), 4u);
        EXPECT_EQ(same.GetPath(*node).front()->Cell(), (FloodCell{0, 0}));
        ++ends;
    });
    EXPECT_EQ(ends, 2);
}

TEST_F(FloodSearch, TheQueueRunsInOrderAndDropsWhatWasWithdrawn) {
    EntityController &first = Make(TagEnum::soldier), &withdrawn = Make(TagEnum::soldier),
                     &pooled = Make(TagEnum::soldier);
    // The request made inside the callback goes to the end of the queue, behind "outside", yet is
    // answered in the same update.
    Ask(first, "first", {9, 9}, FloodSearchCategory::Invalid, [&] { Ask(first, "asked meanwhile", {1, 1}); });
    Ask(withdrawn, "withdrawn", {9, 9});
    Ask(pooled, "pooled", {9, 9});
    // Columns end at 59, so no node can be found here and the answer is "none".
    Ask(first, "outside", {60, 9});
    FloodSearchManager::ClearEntityRequests(withdrawn);
    pooled.InvalidateRefs();

    // An update in this phase answers nothing but keeps the requests, as the next one shows.
    GlobalVars::battlePhase = BattlePhase::Finishing;
    FloodSearchManager::FixedUpdate();
    EXPECT_THAT(answers, testing::IsEmpty());
    GlobalVars::battlePhase = BattlePhase::Scouting;
    FloodSearchManager::FixedUpdate();
    EXPECT_THAT(answers, ElementsAre("first", "none", "asked meanwhile"));
}

TEST_F(FloodSearch, CategoriesTakeTurnsToRefreshOneLandmarkAStep) {
    using enum FloodSearchCategory;
    EntityController& unit = Make(TagEnum::soldier);
    // Packs both counts into one number: 21 means two valid landmarks for the defender and one for
    // the attacker.
    const auto step = [] {
        FloodSearchManager::FixedUpdate();
        return FloodSearchManager::GetLandmarks(BaseDefender)->NumValidLandmarks() * 10 +
               FloodSearchManager::GetLandmarks(BaseAttacker)->NumValidLandmarks();
    };
    for (const FloodSearchCategory category : {BaseAttacker, BaseDefender, Invalid}) Ask(unit, "", {9, 9}, category);
    EXPECT_FALSE(FloodSearchManager::GetLandmarks(Invalid));
    // One landmark is added in each step, by turns, until both sets have four; the ninth step
    // finds nothing to do.
    for (const int valid : {10, 11, 21, 22, 32, 33, 43, 44, 44}) EXPECT_EQ(step(), valid);
    // From (30,30) it is 29 straight steps to the edges at 59 and 30 to those at 0, each at 200.
    EXPECT_THAT(FloodSearchManager::GetLandmarks(BaseAttacker)->GetCosts(FloodGrid::IndexOf({30, 30})),
                ElementsAre(29 * 200, 29 * 200, 30 * 200, 30 * 200));

    FloodSearchManager::DirtyLandmarks(BaseAttacker);
    // The attacker's count falls from 4 to 0 and grows by one in each step, while the full
    // defender takes no turns.
    for (const int valid : {41, 42}) EXPECT_EQ(step(), valid);
    FloodSearchManager::Reset();
    EXPECT_FALSE(FloodSearchManager::GetLandmarks(BaseAttacker));
}

}  // namespace
}  // namespace game
