#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/Component.h"

namespace game {

// Runs a list of callbacks one after another: each when the one before says so through functionComplete, or at a fixed
// distance in game time.
class FunctionSequencer : public engine::Component {
  public:
    void init() {}
    void init(bool repeat) { m_repeat = repeat; }
    void init(bool repeat, bool waitForComplete, float minTimeBetweenCalls);
    void addFunction(std::function<void()> action) { m_actions.push_back(std::move(action)); }

    void Go();
    void functionComplete() { StartTask(Complete()); }
    void Stop() { m_enabled = false; }  // a wait that is under way still runs its callback

  private:
    engine::Task Complete();
    void RunCurrent() const;

    std::vector<std::function<void()>> m_actions;
    int32_t m_currentActionIdx = 0;
    bool m_enabled = false;
    bool m_repeat = true;
    float m_minTimeBetweenCalls = 0;
};

}  // namespace game
