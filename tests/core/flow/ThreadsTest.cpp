/*
 * Checks how work passes between threads: closures queued for the main thread run in its next
 * frame, and a worker thread runs its own queue in order. Promises hold a worker at a known point,
 * so that the tests can fill its queue or dispose of it while a task is running. A last test
 * records what a scope object sets when it begins and ends.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <future>
#include <thread>

#include "core/ApplicationTest.h"
#include "core/flow/MainThreadQueue.h"
#include "core/flow/ThreadPoolThread.h"
#include "core/log/SetLibGCDivisorScope.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::SizeIs;

class ThreadsTest : public ApplicationTest {
  protected:
    // Polls up to 5000 times with a pause of a millisecond, then fails the test instead of
    // hanging. The assertion leaves just this function, so the caller goes on.
    static void WaitUntil(const std::function<bool()>& condition) {
        for (int i = 0; i < 5000 && !condition(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        ASSERT_TRUE(condition());
    }
};

TEST_F(ThreadsTest, WorkIsHandedToTheMainThread) {
    MainThreadQueue::Initialize();
    // One queue exists already, and a second component of this type is refused.
    EXPECT_THROW(application->Object().AddComponent<MainThreadQueue>(), std::exception);
    std::string order;
    std::thread([&order] {
        MainThreadQueue::Enqueue([&order] {
            order += 'a';
            MainThreadQueue::Enqueue([&order] { order += 'c'; });
        });
        MainThreadQueue::Enqueue([] { throw std::runtime_error("broken"); });
        MainThreadQueue::Enqueue(nullptr);
        MainThreadQueue::Enqueue([&order] { order += 'b'; });
    }).join();
    EXPECT_EQ(order, "");
    Frame(0);
    // c is queued while a runs, so it comes after b but still within the same frame. The throwing
    // task and the null one leave a single report between them and don't hold up b.
    EXPECT_EQ(order, "abc");
    EXPECT_THAT(reports, SizeIs(1));
}

TEST_F(ThreadsTest, AWorkerRunsOneAfterAnother) {
    ThreadPoolThread worker;
    EXPECT_TRUE(worker.Available());
    EXPECT_FALSE(worker.Alive());
    std::promise<void> gate;
    std::atomic<int> done = 0;
    worker.Enqueue([&] { gate.get_future().wait(); });
    worker.Enqueue([] { throw std::runtime_error("broken"); });
    // Adds 1 only if exactly i tasks counted before, so a swapped or lost task would leave the sum
    // below 100.
    for (int i = 0; i < 100; ++i) worker.Enqueue([&done, i] { done += done == i; });
    EXPECT_FALSE(worker.Available());
    gate.set_value();
    WaitUntil([&] { return worker.Available(); });
    EXPECT_EQ(done, 100);
    EXPECT_TRUE(worker.Alive());
}

TEST_F(ThreadsTest, ATerminatedWorkerDropsWhatWaitsAndStartsAnew) {
    ThreadPoolThread worker;
    std::atomic<int> done = 0;
    for (int round = 0; round < 200; ++round) {
        std::promise<void> started, gate;
        worker.Enqueue([&] {
            started.set_value();
            gate.get_future().wait();
            ++done;
        });
        worker.Enqueue([&done] { done += 1000000; });
        // Without this wait Dispose() could drop the first task as well, before it has begun.
        started.get_future().wait();
        worker.Dispose();
        EXPECT_FALSE(worker.Alive());
        if (round % 2) {
            worker.Enqueue([&done] { done += 1000; });  // while the loop is about to end
            gate.set_value();
        } else {
            gate.set_value();
            WaitUntil([&] { return worker.Available(); });
            worker.Enqueue([&done] { done += 1000; });
        }
        // The tasks refer to this round's promises, so the round may not end before the worker is
        // idle.
        WaitUntil([&] { return worker.Available(); });
    }
    // A round adds 1 from the running task and 1000 from the one queued after Dispose(). A task
    // that should have been dropped would show as an extra million.
    EXPECT_EQ(done, 200 * 1001);
}

TEST_F(ThreadsTest, MemoryScopeRestores) {
    std::vector<int> divisors;
    Application().SetLibGCDivisor = [&](int divisor) { divisors.push_back(divisor); };
    { SetLibGCDivisorScope scope(16, 3); }
    { SetLibGCDivisorScope scope(8, 0); }
    // The second argument is set when the scope ends, but a 0 there means no call, so nothing
    // follows the 8.
    EXPECT_THAT(divisors, ElementsAre(16, 3, 8));
}

}  // namespace
}  // namespace game
