/*
 * Runs the heap and the skip list through their shared interface, and a separate item queue that
 * sorts lazily; the lowest number comes out first in each. The first two hold pointers to entries
 * owned by the test, so entries added in loops sit in a deque, whose elements keep their addresses
 * as it grows at the end. The order among equal weights is fixed too and differs between heap and
 * skip list, so swapping them changes results.
 */
#include <gmock/gmock.h>

#include <deque>
#include <random>

#include "core/collections/BinaryTreePriorityQueue.h"
#include "core/collections/PriorityQueue.h"
#include "core/collections/SkipListPriorityQueue.h"
#include "core/random/UtilRandom.h"

namespace game {
namespace {

struct Weighted final : IWeightedObject {
    char name;
    int32_t weight;
    Weighted(char name, int32_t weight) : name(name), weight(weight) {}
    int32_t GetWeight() const override { return weight; }
    void SetWeight(int32_t value) override { weight = value; }
};

// Empties the queue until PopBest gives null. The cast relies on each entry being a Weighted.
std::string PopAll(APriorityQueue& queue) {
    std::string names;
    while (IWeightedObject* best = queue.PopBest()) names += static_cast<Weighted*>(best)->name;
    return names;
}

TEST(BinaryTreePriorityQueue, KeepsTheExactOrderOfEqualWeights) {
    // Equal weights come out as from a binary heap that puts its last entry at the root after a
    // pop: from A B C D of weight 7, A leaves, D moves up and leaves next, then C, then B.
    const struct {
        std::vector<int32_t> weights;
        const char* order;
    } cases[] = {
        {{5, 3, 8}, "BAC"}, {{4, 4}, "AB"}, {{1, 2, 5, 5, 9}, "ABDCE"}, {{7, 7, 7, 7}, "ADCB"}, {{1}, "A"}, {{}, ""},
    };
    for (const auto& test : cases) {
        const auto queue = BinaryTreePriorityQueue::GetOne();
        std::deque<Weighted> entries;
        for (const int32_t weight : test.weights)
            queue->Add(&entries.emplace_back(static_cast<char>('A' + entries.size()), weight));
        EXPECT_EQ(PopAll(*queue), test.order);
        EXPECT_EQ(queue->PeekBest(), nullptr);
    }
}

// Every queue pops in ascending order, whatever was updated, up to the heap's last slot.
TEST(PriorityQueues, StaySortedOverRandomWork) {
    const auto heap = BinaryTreePriorityQueue::GetOne();
    const auto list = SkipListPriorityQueue::GetOne();
    for (APriorityQueue* queue : {static_cast<APriorityQueue*>(heap.get()), static_cast<APriorityQueue*>(list.get())}) {
        std::mt19937 random(5);
        std::deque<Weighted> entries;
        for (int i = 0; i < 3601; ++i) queue->Add(&entries.emplace_back('x', random() % 500));
        for (int i = 0; i < 2000; ++i) queue->UpdateOrAdd(&entries[random() % 3601], random() % 500);
        EXPECT_EQ(queue->Count(), 3601);
        EXPECT_TRUE(queue->Contains(&entries[7]));
        int32_t last = -1;
        // Stops with 601 entries left, so that Clear has something to remove.
        for (int i = 0; i < 3000; ++i) {
            const int32_t weight = queue->PopBest()->GetWeight();
            ASSERT_GE(weight, last);
            last = weight;
        }
        queue->Clear();
        EXPECT_EQ(queue->Count(), 0);
        EXPECT_FALSE(queue->Contains(&entries[7]));
        EXPECT_EQ(queue->PopBest(), nullptr);
    }
}

TEST(SkipListPriorityQueue, PopsTheNewestOfEqualWeightsAndDrawsItsLevels) {
    const auto queue = SkipListPriorityQueue::GetOne();
    Weighted a('A', 5), b('B', 5), c('C', 3);
    Util::SetGlobalRandomSeedForBattle(11);
    MersenneTwister expected(11);
    for (Weighted* entry : {&a, &b, &c}) {
        queue->Add(entry);
        // Mirrors the coin tosses of one Add: a 1 climbs a level, a 0 or the fourth toss ends it.
        // Tosses 1, 1, 0 make three draws.
        for (int level = 0; level < 4 && expected.NextInRangeInclusive(0, 1) == 1; ++level) {
        }
    }
    // Equal next outputs mean that the queue made just as many draws, which keeps the battle's
    // random stream in step.
    EXPECT_EQ(Util::m_randomForBattle.Next(), expected.Next());
    EXPECT_THAT(queue->DebugInfo(), testing::StartsWith("0: 3,5,5,\n1: "));
    Weighted stranger('S', 5);
    EXPECT_FALSE(queue->TryRemove(&stranger));
    // The update makes C the newest of the fives, ahead of B and A.
    queue->UpdateOrAdd(&c, 5);
    EXPECT_EQ(queue->Count(), 3);
    EXPECT_EQ(PopAll(*queue), "CBA");
}

TEST(PriorityQueue, SortsLazilyAndFindsItems) {
    PriorityQueue<std::string, int> queue;
    queue.Enqueue("a", 3);
    queue.Enqueue("b", 1);
    queue.Enqueue("c", 2);
    auto items = queue.GetEnumerator();
    EXPECT_THROW(items.Current(), InvalidOperationError);
    EXPECT_TRUE(items.MoveNext());
    // Nothing has been sorted yet, so the walk starts with the item put in first; Peek then finds
    // the lowest priority.
    EXPECT_EQ(items.Current(), "a");
    EXPECT_EQ(queue.Peek(), "b");
    queue.ChangePriority("a", 0);
    EXPECT_EQ(queue.PriorityOf("a"), 0);
    EXPECT_THROW(queue.ChangePriority("x", 0), ArgumentError);
    EXPECT_EQ(queue.Dequeue(), "a");
    EXPECT_FALSE(queue.Contains("a"));
    queue.Remove("b");
    EXPECT_EQ(queue.Dequeue(), "c");
    // An empty queue gives the default value and does not throw.
    EXPECT_EQ(queue.Dequeue(), "");
    EXPECT_TRUE(queue.Empty());
}

}  // namespace
}  // namespace game
