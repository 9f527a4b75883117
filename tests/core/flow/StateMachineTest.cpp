/*
 * Runs two state machines tick by tick and compares the handlers that ran with the expected lists.
 * A request for another state just sets a target; exit, enter and tick handlers run inside the
 * next Tick(). For the machine with named states a fixture notes the calls as text, while the
 * numbered one notes integers. Handlers may ask for a transition themselves, and an unknown target
 * ends in an exception from Tick().
 */
#include "core/flow/StateMachine.h"

#include <gmock/gmock.h>

#include "core/flow/StateMachine2.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct StateMachineTest : testing::Test {
    StateMachineTest() {
        for (const char* state : {"a", "b", "c"}) {
            for (const auto event : {StateMachine::ON_ENTER, StateMachine::ON_EXIT, StateMachine::ON_TICK}) {
                machine.Register(state, event, Note(std::string(state) + "." + std::string(event)));
            }
        }
    }
    std::function<void()> Note(std::string text) {
        return [this, text] { calls.push_back(text); };
    }
    std::vector<std::string> Tick() {
        calls.clear();
        machine.Tick();
        return calls;
    }
    StateMachine machine;
    std::vector<std::string> calls;
};

TEST_F(StateMachineTest, EntersAndLeavesAtTheNextTick) {
    // Three names were registered, yet the count is four: the empty state the machine starts in is
    // one too.
    EXPECT_EQ(machine.NumStates(), 4);
    EXPECT_THAT(Tick(), IsEmpty());
    machine.nextState = "a";
    EXPECT_THAT(Tick(), ElementsAre("a.on_enter", "a.on_tick"));
    EXPECT_THAT(Tick(), ElementsAre("a.on_tick"));
    machine.nextState = "b";
    EXPECT_THAT(Tick(), ElementsAre("a.on_exit", "b.on_enter", "b.on_tick"));
    machine.ReenterCurrentState();
    EXPECT_THAT(Tick(), ElementsAre("b.on_enter", "b.on_tick")) << "it is left through the empty state";
}

TEST_F(StateMachineTest, TransitionsAskedForInsideHandlers) {
    machine.nextState = "a";
    machine.Tick();
    // Replaces the noting handler, so a.on_exit is missing from the list below. b, asked for
    // first, is never entered.
    machine.Register("a", StateMachine::ON_EXIT, [this] { machine.nextState = "c"; });
    machine.nextState = "b";
    EXPECT_THAT(Tick(), ElementsAre("c.on_enter", "c.on_tick")) << "an exit may redirect";

    machine.Register("b", StateMachine::ON_ENTER, [this] { machine.nextState = "a"; });
    machine.nextState = "b";
    // The request made while b is entered waits for the next tick, so b is still ticked in this
    // one.
    EXPECT_THAT(Tick(), ElementsAre("c.on_exit", "b.on_tick"));
    EXPECT_THAT(Tick(), ElementsAre("b.on_exit", "a.on_enter", "a.on_tick"));
}

TEST_F(StateMachineTest, AnUnknownTargetChangesNothing) {
    machine.nextState = "a";
    machine.Tick();
    calls.clear();
    machine.nextState = "lost";
    try {
        machine.Tick();
        FAIL();
    } catch (const std::exception& error) {
        EXPECT_STREQ(error.what(), "Missing state lost.  State size is 4");
    }
    // The target is looked up before the exit handler runs, so a isn't left and stays current.
    EXPECT_THAT(calls, IsEmpty());
    EXPECT_EQ(machine.currentState, "a");
}

TEST(StateMachine2, RunsExitEnterAndTickByNumber) {
    StateMachine2 machine(2);
    std::vector<int> calls;
    for (int state = 0; state < 2; ++state) {
        for (int action = 0; action < StateMachine2::NUM_STATE_ACTIONS; ++action) {
            // The note is state * 10 + action, with 0 for enter, 1 for exit and 2 for tick: 12 is
            // the tick of state 1.
            machine.Register(state, static_cast<StateMachine2::StateAction>(action),
                             [&calls, state, action] { calls.push_back(state * 10 + action); });
        }
    }
    machine.Tick();
    // State 0 is current from the start, without a call of its enter handler.
    EXPECT_THAT(calls, ElementsAre(2));
    calls.clear();
    machine.ReenterCurrentState();
    machine.Tick();
    machine.Tick();
    // Unlike the named machine, this one runs the exit handler on reentry. The second tick adds
    // just a 2, as the request is used up.
    EXPECT_THAT(calls, ElementsAre(1, 0, 2, 2));
    calls.clear();
    machine.NextState(1);
    machine.Tick();
    EXPECT_THAT(calls, ElementsAre(1, 10, 12));
    machine.NextState(7);
    EXPECT_THROW(machine.Tick(), std::out_of_range);
}

}  // namespace
}  // namespace game
