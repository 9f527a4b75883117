/*
 * Follows arrays through a per-thread pool: releasing one makes it available, and a later request
 * whose length suits gets it back zeroed. The second test lets one dictionary outlive the pools of
 * its thread and hands its contents to another thread.
 */
#include "core/collections/ArrayPool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>

#include "core/collections/SmallerDictionary.h"

namespace game {
namespace {

TEST(ArrayPool, ReusesWhatFitsInTheLengthClassAndClearsIt) {
    using Pool = ArrayPool<int64_t>;
    Pool::Reset();
    int64_t* const eleven = Pool::Acquire(11, true);
    EXPECT_EQ(Pool::Length(eleven), 11);
    std::fill_n(eleven, 11, -1);
    Pool::Release(eleven);
    int64_t* const again = Pool::Acquire(11, true);
    EXPECT_EQ(again, eleven);
    EXPECT_EQ(std::count(again, again + 11, 0), 11);

    int64_t* const twelve = Pool::Acquire(12, true);
    Pool::Release(twelve);
    int64_t* const exact = Pool::Acquire(11, true);
    // With true the length must match exactly, so the free array of 12 is passed over; with false
    // it serves a request for 11.
    EXPECT_NE(exact, twelve);
    EXPECT_EQ(Pool::Acquire(11, false), twelve);

    int64_t* const twenty = Pool::Acquire(20, true);
    Pool::Release(twenty);
    int64_t* const fifteen = Pool::Acquire(15, false);  // another length class
    EXPECT_EQ(Pool::Length(fifteen), 15);
    Pool::Release(nullptr);
    for (int64_t* array : {again, exact, twelve, fifteen}) Pool::Release(array);

    // The arrays have been handed back before this reset. The second reset reaches the pool again
    // because using it in between registers it.
    ArrayPoolMgr::ResetAll();
    int64_t* const fresh = Pool::Acquire(20, true);
    Pool::Release(fresh);
    ArrayPoolMgr::ResetAll();  // registered anew
}

// Built before the thread's pools and destroyed after them.
thread_local SmallerDictionary<int, int> gOutlivesThePools;

TEST(ArrayPool, MapsMayOutliveTheThreadsPoolsAndMoveBetweenThreads) {
    SmallerDictionary<int, int> fromThread;
    std::thread([&] {
        // The thread's first use builds the map before the pools it draws on, so at thread exit
        // the pools go first and the map has to let go of its memory without them.
        for (int i = 0; i < 1000; ++i) gOutlivesThePools.Set(i, i);
        fromThread = gOutlivesThePools;
    }).join();
    fromThread.Set(1000, 1);
    EXPECT_EQ(fromThread.Count(), 1001);
}

}  // namespace
}  // namespace game
