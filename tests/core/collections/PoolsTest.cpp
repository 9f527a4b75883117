/*
 * Exercises three pools and a list that returns itself to one. An object goes from the factory to
 * a caller and back to the free ones, from which the next request is served; the tests make the
 * hooks leave traces in strings and counters. Returning null or a stranger is reported on the
 * console, not thrown, so ConsoleLines collects that output.
 */
#include <gmock/gmock.h>

#include "core/collections/ReleasableList.h"
#include "core/collections/ReleasePool.h"
#include "core/collections/TrackingPool.h"
#include "core/log/DBG.h"

namespace game {
namespace {

using testing::ElementsAre;

struct ConsoleLines {
    std::vector<std::string> lines;
    ConsoleLines() {
        DBG::SetConsole([this](DBG::LogSeverity, const std::string& text) { lines.push_back(text); });
    }
    // The sink points at this object, so it is taken off before the lines are destroyed.
    ~ConsoleLines() { DBG::SetConsole(nullptr); }
};

TEST(SimplePool, HandsOutTheLastReturnedFirstAndResetsOnReturn) {
    ConsoleLines console;
    SimplePool<std::string> pool([] { return std::make_unique<std::string>("new"); },
                                 [](std::string& text) { text += "!"; });
    auto a = pool.Acquire(), b = pool.Acquire();
    EXPECT_EQ(pool.AvailableCount(), 0);
    *a = "a";
    *b = "b";
    pool.Return(std::move(a));
    pool.Return(std::move(b));
    {
        auto handle = pool.AcquireHandle();
        // One "!" stands for one reset, and b was returned last.
        EXPECT_EQ(*handle, "b!");
        handle.Release();
        // A second release does nothing, nor does the handle's destructor at the end of the scope;
        // otherwise the count would pass 2.
        handle.Release();
        EXPECT_EQ(pool.AvailableCount(), 2);
    }
    EXPECT_EQ(pool.AvailableCount(), 2);
    pool.Return(nullptr);
    EXPECT_THAT(console.lines, ElementsAre("Attempting to release a null object."));
}

TEST(TrackingPool, TakesAllBackAtOnceAndRefusesStrangers) {
    ConsoleLines console;
    int resets = 0;
    TrackingPool<int> pool([] { return std::make_shared<int>(0); }, [&](int&) { ++resets; });
    const auto a = pool.Acquire(), b = pool.Acquire(), c = pool.Acquire();
    pool.Return(a);
    EXPECT_EQ(pool.UsedCount(), 2);
    pool.Return(a);
    pool.ReturnAll();
    // One reset comes from the first return of a, none from its refused second, and two from b and
    // c.
    EXPECT_EQ(resets, 3);
    EXPECT_EQ(pool.AvailableCount(), 3);
    EXPECT_EQ(pool.Acquire(), b);  // the used list was c, b
    // Reset forgets objects in use too, which makes b a stranger although the test still holds it.
    pool.Reset();
    pool.Return(b);
    EXPECT_EQ(pool.AvailableCount() + pool.UsedCount(), 0);
    EXPECT_THAT(console.lines, ElementsAre("Attempting to release an object not in the used list.",
                                           "Attempting to release an object not in the used list."));
}

TEST(ReleasableList, GoesBackToItsPoolAtTheEndOfTheScope) {
    using List = ReleasableList<int>;
    // The factory refers to the pool before the pool exists, so it goes through this pointer,
    // which must be set before a list is released.
    TrackingPool<List>* owner = nullptr;
    TrackingPool<List> pool(
        [&] { return std::make_shared<List>(std::vector<int>(), [&](List& list) { owner->Return(&list); }); },
        [](List& list) { list.List.clear(); });
    owner = &pool;
    {
        const ReleasableListScope<int> result(pool.Acquire());
        result->List.push_back(1);
        EXPECT_EQ(pool.UsedCount(), 1);
    }
    EXPECT_EQ(pool.UsedCount(), 0);
    EXPECT_TRUE(pool.Acquire()->List.empty());
}

TEST(ReleasePool, CountsWhatItMakesAndEmptiesTheCallersReference) {
    std::string calls;
    ReleasePool<int> pool([] { return std::make_unique<int>(0); }, [&](int&) { calls += "a"; },
                          [&](int&) { calls += "r"; });
    auto object = pool.Acquire();
    pool.Release(object);
    EXPECT_FALSE(object);
    pool.Release(object);
    object = pool.Acquire();
    EXPECT_EQ(pool.TotalAllocations(), 1);
    // Releasing the already empty reference adds no second r.
    EXPECT_EQ(calls, "ara");
    pool.Release(object);
    pool.ReleaseFreeObjects();
    object = pool.Acquire();
    EXPECT_EQ(pool.TotalAllocations(), 2);
}

}  // namespace
}  // namespace game
