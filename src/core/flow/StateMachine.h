#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/flow/StateHandler.h"

namespace game {

// Behaviour in named states, ticked by its owner once per simulation step. Set nextState to ask for a transition: it
// happens at the next Tick. Owners save nextState; after loading they call ReenterCurrentState, so that the saved state
// is entered again.
class StateMachine {
  public:
    using Handler = StateHandler::Function;
    static constexpr std::string_view EMPTY_STATE = "empty";
    static constexpr std::string_view ON_ENTER = "on_enter";
    static constexpr std::string_view ON_EXIT = "on_exit";
    static constexpr std::string_view ON_TICK = "on_tick";

    StateMachine();

    void createState(std::string_view stateName);  // with handlers that do nothing, in place of what was there
    void Register(std::string_view stateName);
    void Register(std::string_view stateName, std::string_view eventType, Handler func);
    bool HasState(std::string_view stateName) const { return Find(stateName) != nullptr; }
    int32_t NumStates() const { return static_cast<int32_t>(m_states.size()); }

    void Tick();
    void ReenterCurrentState() { currentState = EMPTY_STATE; }

    std::string currentState;
    std::string nextState;

  private:
    struct State {
        std::string name;
        StateHandler onEnter, onExit, onTick;
    };
    State* Find(std::string_view stateName) const;
    State& Require(std::string_view stateName, std::string_view message) const;

    std::vector<std::unique_ptr<State>> m_states;  // a handful for each machine: a walk beats a map
};

}  // namespace game
