#include "core/StateMachine2.h"

namespace game {

void StateMachine2::Run(StateAction action) const {
    const Handler handler = m_states.at(currentState)[action];  // a copy: it may register another in its own place
    if (handler) handler();
}

void StateMachine2::Tick() {
    if (nextState != currentState || m_reenterCurrentState) {
        m_reenterCurrentState = false;
        Run(ON_EXIT);
        currentState = nextState;
        Run(ON_ENTER);
    }
    Run(ON_TICK);
}

}  // namespace game
