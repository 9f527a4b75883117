/*
 * Holds named states with their handlers and moves between them in Tick. When nextState differs
 * from currentState, the exit handler runs, then the enter handler; the current state's tick
 * handler follows in either case. States are held by pointer, so references to them stay good when
 * a handler adds states or the list is reordered.
 */
#include "core/flow/StateMachine.h"

#include <algorithm>

#include "core/log/Errors.h"
#include "core/text/TextFormat.h"

namespace game {

// Creates the empty state, so that Tick finds a state before the owner has set one.
StateMachine::StateMachine() : currentState(EMPTY_STATE), nextState(EMPTY_STATE) {
    createState(EMPTY_STATE);
}

StateMachine::State* StateMachine::Find(std::string_view stateName) const {
    for (const auto& state : m_states) {
        if (state->name == stateName) return state.get();
    }
    return nullptr;
}

StateMachine::State& StateMachine::Require(std::string_view stateName, std::string_view message) const {
    State* state = Find(stateName);
    if (!state) throw InvalidOperationError(TextFormat::Format(message, stateName, NumStates()));
    return *state;
}

void StateMachine::createState(std::string_view stateName) {
    if (State* state = Find(stateName)) {
        *state = {std::string(stateName)};
    } else {
        m_states.push_back(std::make_unique<State>(State{std::string(stateName)}));
    }
}

void StateMachine::Register(std::string_view stateName) {
    if (!Find(stateName)) createState(stateName);
}

void StateMachine::Register(std::string_view stateName, std::string_view eventType, Handler func) {
    Register(stateName);
    State& state = *Find(stateName);
    if (eventType == ON_ENTER) {
        state.onEnter = StateHandler(std::move(func));
    } else if (eventType == ON_EXIT) {
        state.onExit = StateHandler(std::move(func));
    } else if (eventType == ON_TICK) {
        state.onTick = StateHandler(std::move(func));
    } else {
        throw ArgumentOutOfRangeError("eventType", TextFormat::Format("states have no event \"{0}\"", eventType));
    }
}

void StateMachine::Tick() {
    if (nextState != currentState) {
        const State& left = Require(currentState, "Missing state {0}. State size is {1}");
        // Checked before the exit runs, so an unknown nextState throws with no handler run and
        // currentState unchanged.
        Require(nextState, "Missing state {0}.  State size is {1}");
        // The exit handler may change nextState: on the way from "idle" to "run", an exit that
        // sets "hurt" enters "hurt" and skips "run".
        left.onExit.Run();
        const State& entered = Require(nextState, "Missing state {0}.  State size is {1}");  // as the exit left it
        currentState = nextState;
        entered.onEnter.Run();
    }
    // Looked up again, because the enter handler may have changed currentState, for instance
    // through ReenterCurrentState.
    const State& current = Require(currentState, "Missing state {0}. State size is {1}");
    // The current state moves to the front, where the next tick finds it at once.
    std::iter_swap(m_states.begin(), std::ranges::find(m_states, &current, &std::unique_ptr<State>::get));
    current.onTick.Run();
}

}  // namespace game
