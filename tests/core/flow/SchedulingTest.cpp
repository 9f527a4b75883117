/*
 * Drives timed callbacks by hand, with Steps and Frame or with Tick on a scheduler, and writes
 * down what ran. Callbacks append characters to calls, so one string shows both which of them ran
 * and in what order. Except where a test sets its own, a fixed step lasts 0.125 seconds, so two of
 * them make the quarter second used in several waits.
 */
#include <gmock/gmock.h>

#include "core/ApplicationTest.h"
#include "core/flow/ActionScheduler.h"
#include "core/flow/FunctionSequencer.h"
#include "core/flow/IncrementedCallback.h"
#include "core/flow/MultiCompleteDetector.h"
#include "core/flow/UpdateDelegate.h"
#include "core/flow/UtilSteps.h"
#include "core/flow/UtilWaits.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::SizeIs;

class SchedulingTest : public ApplicationTest {
  protected:
    // The callback keeps a pointer to the fixture, so it must not run after the test is over.
    std::function<void()> Note(char name) {
        return [this, name] { calls += name; };
    }
    std::string calls;
};

TEST_F(SchedulingTest, StepsAreCountedInSinglePrecision) {
    engine::Clock::SetFixedStep(0.13f);
    // Quotients round up, also below zero: 0.2 / 0.13 = 1.54 gives 2 and -7.69 gives -7. The
    // literal 3.9f yields 31 although 30 * 0.13f yields 30 in the loop below, so the float
    // arithmetic itself is pinned.
    const std::pair<float, int> cases[] = {{0, 0},     {-1, -7},  {0.13f, 1}, {0.2f, 2},
                                           {0.26f, 2}, {0.3f, 3}, {1, 8},     {3.9f, 31}};
    for (const auto& [seconds, steps] : cases) EXPECT_EQ(Util::FixedStepsFor(seconds), steps) << seconds;
    for (int frames = 1; frames < 125; ++frames) EXPECT_EQ(Util::FixedStepsFor(frames * 0.13f), frames);
}

TEST_F(SchedulingTest, SchedulerRunsTheNewestFirst) {
    ActionScheduler scheduler;
    scheduler.WaitForNumFrames(2, Note('a'));
    scheduler.WaitForSeconds(2 * STEP, Note('b'));
    scheduler.WaitForNumFrames(2, Note('c'));
    // Even a wait of zero seconds needs a Tick. As the newest it runs first, and e, added during
    // that Tick, has its turn in the next.
    scheduler.WaitForSeconds(0, [&] {
        calls += 'd';
        scheduler.WaitForNumFrames(1, Note('e'));
    });
    scheduler.Tick();
    EXPECT_EQ(calls, "d");
    scheduler.Tick();
    EXPECT_EQ(calls, "decba");
}

TEST_F(SchedulingTest, SchedulerSurvivesErrorsAndResets) {
    ActionScheduler scheduler;
    scheduler.WaitForNumFrames(1, Note('a'));
    // Being newer, this one throws before a runs, so a shows that the tick went on.
    scheduler.WaitForNumFrames(1, [] { throw std::runtime_error("broken"); });
    scheduler.Tick();
    EXPECT_EQ(calls, "a");
    EXPECT_THAT(reports, SizeIs(1));

    scheduler.WaitForNumFrames(1, Note('b'));
    scheduler.WaitForNumFrames(1, [&] {
        // Runs before b, being newer, and so drops b while the tick is under way.
        scheduler.Reset();
        scheduler.WaitForNumFrames(1, Note('c'));
    });
    scheduler.Tick();
    EXPECT_EQ(calls, "a") << "what was reset never runs, what came after waits for the next step";
    scheduler.Tick();
    EXPECT_EQ(calls, "ac");
}

TEST_F(SchedulingTest, WaitsByFixedSteps) {
    // Zero frames means at once; the next frame is one step away and the UI wait takes three.
    Util::WaitForFrames(0, Note('0'));
    EXPECT_EQ(calls, "0");
    Util::WaitForUI(Note('u'));
    Util::WaitForNextFrame(Note('n'));
    Steps(1);
    EXPECT_EQ(calls, "0n");
    Steps(1);
    EXPECT_EQ(calls, "0n");
    Steps(1);
    EXPECT_EQ(calls, "0nu");
}

TEST_F(SchedulingTest, WaitsByGameAndRealTime) {
    // Game time stops while real time goes on, so r comes after two steps and g has to wait until
    // the scale is 1 again.
    engine::Clock::SetTimeScale(0);
    Util::WaitSeconds(0.25f, Note('g'));
    // The string comes in as a parameter because a coroutine keeps its parameters, whereas
    // captures would stay in the lambda object.
    const auto real = [](std::string* calls) -> engine::Task {
        co_await Util::WaitForRealSeconds(0.25f);
        *calls += 'r';
    };
    application->StartTask(real(&calls));
    Util::StartRecordTime("x");
    Steps(2);
    EXPECT_EQ(calls, "r");
    EXPECT_FLOAT_EQ(Util::GetTimePassed("x"), 0.25f);
    EXPECT_EQ(Util::GetTimePassed("y"), 0);
    engine::Clock::SetTimeScale(1);
    Steps(2);
    EXPECT_EQ(calls, "rg");
}

TEST_F(SchedulingTest, WaitsForAnAnswerOnlySoLong) {
    const auto ask = [](std::string* calls, char name, const bool* isAnswered) -> engine::Task {
        co_await Util::WaitAtMost(0.5f, [isAnswered] { return *isAnswered; });
        *calls += name;
    };
    bool isAnswered = true;
    const bool never = false;
    application->StartTask(ask(&calls, 'a', &isAnswered));
    EXPECT_EQ(calls, "a");
    isAnswered = false;
    application->StartTask(ask(&calls, 'b', &isAnswered));
    application->StartTask(ask(&calls, 'n', &never));
    Steps(1);
    EXPECT_EQ(calls, "a");
    isAnswered = true;
    Steps(1);
    EXPECT_EQ(calls, "ab");
    // Six steps in all, 0.75 seconds, are past the limit of 0.5, so the unanswered task goes on as
    // well.
    Steps(4);
    EXPECT_EQ(calls, "abn");
}

TEST_F(SchedulingTest, AWaitEndsWithItsComponent) {
    auto* other = engine::SceneObject::Create("other")->AddComponent<Runner>();
    Util::WaitSeconds(other, 0.25f, Note('x'));
    other->Object().DestroyNow();
    application->StopAllTasks();
    Steps(4);
    EXPECT_EQ(calls, "");
    Application().GetInstance = [] { return nullptr; };
    Util::WaitForUI(Note('x'));
    EXPECT_THAT(console, SizeIs(1)) << "a lost callback is said";
}

TEST_F(SchedulingTest, UpdateDelegateFollowsTheSteps) {
    UpdateDelegate::Start();
    UpdateDelegate::Start();
    const ElapsedTimeDelegate updated(this, [this](double seconds) { calls += seconds == STEP ? 'u' : '?'; });
    const ElapsedTimeDelegate step(this, [this](double) { calls += 's'; });
    UpdateDelegate::StepUpdated.Add(step);
    UpdateDelegate::Updated.Add(updated);
    // Two steps fall into this frame, each calling Updated with the length of one step and then
    // StepUpdated; the 0.01 after it is too short for another. Starting twice has not doubled the
    // calls.
    Frame(2 * STEP);
    Frame(0.01);
    EXPECT_EQ(calls, "usus");
    // The delegates point at this fixture, so they have to come off the shared lists before it is
    // destroyed.
    EXPECT_TRUE(UpdateDelegate::Updated.Remove(updated));
    EXPECT_TRUE(UpdateDelegate::StepUpdated.Remove(step));
    Steps(1);
    EXPECT_EQ(calls, "usus");
}

TEST_F(SchedulingTest, CountersRunOnceAllIsDone) {
    MultiCompleteDetector none;
    // With nothing to wait for, the callback runs at once; the next detector counts a completion
    // that came before Start.
    none.Start(Note('0'));
    MultiCompleteDetector two;
    two.IncrementTotalCount();
    two.IncrementTotalCount();
    two.IncrementCompleteCount();
    two.Start(Note('2'));
    EXPECT_EQ(calls, "0");
    two.IncrementCompleteCount();
    EXPECT_EQ(calls, "02");

    IncrementedCallback three(3, Note('3'));
    three.Incremented.Add({this, [&] {
                               calls += '+';
                               // During the second increment this nested one reaches 3, so the
                               // third call from outside adds neither a plus nor another callback.
                               if (three.Count() == 2) three.Increment();  // from inside
                           }});
    three.Increment();
    three.Increment();
    three.Increment();
    EXPECT_EQ(calls, "02+++3");
    EXPECT_EQ(three.Count(), 3);
}

TEST_F(SchedulingTest, SequencerRunsOneAfterAnother) {
    auto* sequencer = application->Object().AddComponent<FunctionSequencer>();
    sequencer->Go();
    sequencer->init(false);
    sequencer->addFunction(Note('a'));
    sequencer->addFunction(Note('b'));
    sequencer->Go();
    Steps(2);
    EXPECT_EQ(calls, "a") << "until it is told";
    sequencer->functionComplete();
    Steps(1);
    EXPECT_EQ(calls, "ab");
    sequencer->functionComplete();
    Steps(3);
    EXPECT_EQ(calls, "ab");

    // The functions added before are kept and now repeat two steps apart without being told of
    // completion, which makes a, b, a within four steps.
    sequencer->init(true, false, 2 * STEP);
    sequencer->Go();
    Steps(4);
    EXPECT_EQ(calls, "ababa");
    sequencer->Stop();
    Steps(6);
    EXPECT_EQ(calls, "ababab") << "the wait that was under way still ends in its callback";
}

}  // namespace
}  // namespace game
