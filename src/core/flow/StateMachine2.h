#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "core/flow/StateHandler.h"

namespace game {

// Behaviour in numbered states, ticked by its owner once per simulation step. Set nextState to ask for a transition: it
// happens at the next Tick.
class StateMachine2 {
  public:
    using Handler = StateHandler::Function;
    enum StateAction : int32_t { ON_ENTER, ON_EXIT, ON_TICK, NUM_STATE_ACTIONS };

    explicit StateMachine2(int32_t numStates) : m_states(numStates) {}

    void Register(int32_t state, StateAction action, Handler func) {
        m_states.at(state).at(action) = StateHandler(std::move(func));
    }
    void NextState(int32_t state) { nextState = state; }
    int32_t NumStates() const { return static_cast<int32_t>(m_states.size()); }

    void Tick();
    void ReenterCurrentState() { m_reenterCurrentState = true; }

    int32_t currentState = 0;
    int32_t nextState = 0;

  private:
    void Run(StateAction action) const;

    std::vector<std::array<StateHandler, NUM_STATE_ACTIONS>> m_states;
    bool m_reenterCurrentState = false;
};

}  // namespace game
