/*
 * Runs the exit, enter and tick handlers of numbered actions, reading nextState only after the
 * exit handler has run.
 */
#include "core/flow/StateMachine2.h"

namespace game {

void StateMachine2::Run(StateAction action) const {
    m_states.at(currentState)[action].Run();
}

void StateMachine2::Tick() {
    if (nextState != currentState || m_reenterCurrentState) {
        // Cleared before the handlers run, so that a request made by one of them holds for the
        // next Tick.
        m_reenterCurrentState = false;
        Run(ON_EXIT);
        currentState = nextState;
        Run(ON_ENTER);
    }
    Run(ON_TICK);
}

}  // namespace game
