/*
 * Runs queued callbacks on a thread that is made on demand. Enqueue adds work to a deque and wakes
 * the loop, which takes the front item under LOCK but runs it unlocked, so that others can queue,
 * ask or terminate meanwhile. Both the object and the thread's lambda hold the shared state, so
 * the loop can outlive the object.
 */
#include "core/flow/ThreadPoolThread.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "core/log/RunGuarded.h"

namespace game {

struct ThreadPoolThread::Shared {
    std::mutex LOCK;
    std::condition_variable changed;
    std::deque<std::function<void()>> actions;
    std::thread thread;
    bool isLoopRunning = false;
    bool isActionRunning = false;
    bool stopRequested = false;

    void Loop() {
        std::unique_lock guard(LOCK);
        while (true) {
            // The predicate is tested before sleeping, so a notification sent while a callback ran
            // isn't missed.
            changed.wait(guard, [this] { return stopRequested || !actions.empty(); });
            // A stop drops what was queued before it; work that came after keeps the loop going.
            if (stopRequested) break;
            std::function<void()> action = std::move(actions.front());
            actions.pop_front();
            isActionRunning = true;
            guard.unlock();
            RunGuarded("work of a pool thread", action);
            action = nullptr;  // destroyed without the lock, because its captures may need it
            guard.lock();
            isActionRunning = false;
        }
        isLoopRunning = false;
    }
};

ThreadPoolThread::ThreadPoolThread() : m_shared(std::make_shared<Shared>()) {}

ThreadPoolThread::~ThreadPoolThread() {
    Terminate();
    std::thread thread;
    {
        std::lock_guard guard(m_shared->LOCK);
        // Taken out under the lock but joined without it, because the loop needs LOCK to finish.
        thread = std::move(m_shared->thread);
    }
    if (!thread.joinable()) return;
    if (thread.get_id() == std::this_thread::get_id()) {
        thread.detach();  // this destructor runs in a callback of the thread itself
    } else {
        thread.join();
    }
}

void ThreadPoolThread::Enqueue(std::function<void()> callback) {
    std::lock_guard guard(m_shared->LOCK);
    m_shared->actions.push_back(std::move(callback));
    // Takes back a Terminate that the loop hasn't seen yet, as while a callback still runs: the
    // same thread then goes on with this work.
    m_shared->stopRequested = false;
    if (!m_shared->isLoopRunning) {
        // The loop clears isLoopRunning as its last step under LOCK, so this join can't block on
        // the lock held here. Assigning to a joinable thread would end the process.
        if (m_shared->thread.joinable()) m_shared->thread.join();  // its loop has ended already
        m_shared->isLoopRunning = true;
        m_shared->thread = std::thread([shared = m_shared] { shared->Loop(); });
    }
    m_shared->changed.notify_one();
}

bool ThreadPoolThread::Available() const {
    std::lock_guard guard(m_shared->LOCK);
    return !m_shared->isActionRunning && m_shared->actions.empty();
}

bool ThreadPoolThread::Alive() const {
    std::lock_guard guard(m_shared->LOCK);
    return m_shared->isLoopRunning && !m_shared->stopRequested;
}

void ThreadPoolThread::Terminate() {
    std::lock_guard guard(m_shared->LOCK);
    m_shared->actions.clear();
    m_shared->stopRequested = true;
    m_shared->changed.notify_one();
}

}  // namespace game
