/*
 * Keeps a locked queue that any thread may fill and that Drain, hooked into the Events stage,
 * empties. Initialize opens the queue, creates the component and installs the hook; until the
 * queue is open, Enqueue runs callbacks on the spot. Callbacks run with the lock released, since
 * one that enqueues more work would otherwise lock the same mutex twice.
 */
#include "core/flow/MainThreadQueue.h"

#include <deque>
#include <mutex>

#include "core/log/Errors.h"
#include "core/log/RunGuarded.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"

namespace game {
namespace {

struct HandOver {
    std::mutex lock;
    std::deque<std::function<void()>> queue;
    // Guarded by lock. Nothing sets it back to false once Initialize has opened the queue.
    bool isOpen = false;
};

HandOver& MainThreadWork() {
    static auto* work = new HandOver;  // threads may still hand over while the process ends
    return *work;
}

// The flag found tells an empty queue from a queued callback that is itself empty.
std::function<void()> TakeMainThreadWork(bool& found) {
    HandOver& work = MainThreadWork();
    std::lock_guard guard(work.lock);
    found = !work.queue.empty();
    if (!found) return nullptr;
    auto callback = std::move(work.queue.front());
    work.queue.pop_front();
    return callback;
}

}  // namespace

engine::Ref<MainThreadQueue> MainThreadQueue::instance;

MainThreadQueue::MainThreadQueue() {
    // Initialize assigns instance only after AddComponent returns, so the component it makes
    // passes this test.
    if (instance) {
        throw InvalidOperationError(
            "MainThreadQueue is a singleton. Don't manually add MainThreadQueue to your scene."
            "Invoke MainThreadQueue.Initialize() anywhere in the main thread, and then proceed"
            "to use the available static methods.");
    }
}

void MainThreadQueue::Initialize() {
    if (instance) return;
    {
        std::lock_guard guard(MainThreadWork().lock);
        MainThreadWork().isOpen = true;
    }
    instance = engine::SceneObject::Create("MainThreadQueue")->AddComponent<MainThreadQueue>();
    // Removed first, so that a repeated Initialize does not leave two hooks of this name.
    engine::Scene::RemoveHook("MainThreadQueue");
    engine::Scene::AddHook(engine::Stage::Events, "MainThreadQueue", &MainThreadQueue::Drain);
}

void MainThreadQueue::Enqueue(std::function<void()> callback) {
    {
        HandOver& work = MainThreadWork();
        std::lock_guard guard(work.lock);
        if (work.isOpen) {
            work.queue.push_back(std::move(callback));
            return;
        }
    }
    if (callback) callback();
}

void MainThreadQueue::Drain() {
    bool found = true;
    while (true) {
        const auto callback = TakeMainThreadWork(found);
        if (!found) return;
        RunGuarded("work handed to the main thread", callback);
    }
}

}  // namespace game
