#pragma once

#include <functional>
#include <memory>

namespace game {

// An optional handler for an event of a state. It may replace itself while it runs.
class StateHandler {
  public:
    using Function = std::function<void()>;

    StateHandler() = default;
    explicit StateHandler(Function function) {
        if (function) m_function = std::make_shared<const Function>(std::move(function));
    }

    void Run() const {
        if (const auto running = m_function) (*running)();
    }

  private:
    std::shared_ptr<const Function> m_function;  // shared, because a copy for each tick would take from the heap
};

}  // namespace game
