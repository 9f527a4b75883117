#pragma once

#include <functional>

#include "engine/Component.h"

namespace game {

// Hands work from any thread to the main thread, which runs it at the start of the next frame. What a callback adds
// still runs in the same frame.
class MainThreadQueue : public engine::Component {
  public:
    MainThreadQueue();

    static void Initialize();
    // Before Initialize the callback runs at once, on the calling thread.
    static void Enqueue(std::function<void()> callback);
    static void Drain();

    static engine::Ref<MainThreadQueue> instance;
};

}  // namespace game
