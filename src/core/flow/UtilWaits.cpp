/*
 * Runs callbacks after a wait, each as a coroutine task. The void functions build such a task and
 * hand it to a component: the one given, or a TimedCallbacks on the application object. Waits
 * counted in frames become seconds first and go through WaitSecondsDeterministic, which turns them
 * into steps again. Apart from that, a table of start times by id serves as a stopwatch.
 */
#include "core/flow/UtilWaits.h"

#include "core/ApplicationHooks.h"
#include "core/collections/SmallerDictionary.h"
#include "core/flow/UtilSteps.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/SceneObject.h"

namespace game::Util {
namespace {

SmallerDictionary<std::string, float>& StartTimes() {
    static SmallerDictionary<std::string, float> m_startTimes;
    return m_startTimes;
}

// Adds nothing to its base: the separate type lets StopTimedCallbacks find the component that
// holds these waits.
class TimedCallbacks final : public engine::Component {};

void StartOnApplication(engine::Task task) {
    if (engine::Component* application = Application().GetInstance()) {
        application->Object().GetOrAddComponent<TimedCallbacks>()->StartTask(std::move(task));
    } else {
        DBG::Log("A callback was lost: nothing can wait before the application object exists", DBG::ERROR);
    }
}

engine::Task Repeat(float interval, Action func) {
    while (true) {
        // Called before the first wait, so the interval lies between two calls.
        if (func) func();
        co_await engine::Seconds(interval);
    }
}

}  // namespace

engine::Task WaitSecondsDeterministic(float seconds, Action OnComplete) {
    // A negative time gives no steps, and the callback then runs without a wait.
    for (int32_t i = 0; i < FixedStepsFor(seconds); ++i) co_await engine::NextFixedStep();
    if (OnComplete) OnComplete();
}

void WaitForNextFrame(Action OnComplete) {
    WaitForFrames(1, std::move(OnComplete));
}
void WaitForFrames(int32_t frames, Action OnComplete) {
    const float seconds = static_cast<float>(frames) * engine::Clock::FixedStep();
    StartOnApplication(WaitSecondsDeterministic(seconds, std::move(OnComplete)));
}
void WaitForUI(Action OnComplete) {
    WaitForFrames(3, std::move(OnComplete));
}

engine::Task WaitSecondsTask(float time, Action OnComplete) {
    co_await engine::Seconds(time);
    if (OnComplete) OnComplete();
}
void WaitSeconds(float time, Action OnComplete, std::string_view) {
    StartOnApplication(WaitSecondsTask(time, std::move(OnComplete)));
}
void WaitSeconds(engine::Component* mb, float time, Action OnComplete, std::string_view) {
    mb->StartTask(WaitSecondsTask(time, std::move(OnComplete)));
}
void StopTimedCallbacks() {
    const engine::Component* application = Application().GetInstance();
    if (auto* callbacks = application ? application->GetComponent<TimedCallbacks>() : nullptr)
        callbacks->StopAllTasks();
}
void DEBUGONLY_RepeatEverySecond(float repeatInterval, Action func) {
    StartOnApplication(Repeat(repeatInterval, std::move(func)));
}

engine::Task WaitForRealSeconds(float time) {
    if (time > 0) co_await engine::RealSeconds(time);
}

engine::Task WaitAtMost(float time, std::function<bool()> condition) {
    // The condition is asked before the clock, so it is tested at least once even with a time of
    // 0, and once more after the last wait.
    const double end = engine::Clock::RealTime() + time;
    while (!condition() && engine::Clock::RealTime() < end) co_await engine::NextFrame();
}

void StartRecordTime(std::string_view id) {
    StartTimes().Set(id, static_cast<float>(engine::Clock::RealTime()));
}
float GetTimePassed(std::string_view id) {
    const float* start = StartTimes().Find(id);
    // Both readings are rounded to float before the subtraction, so the difference gets coarser
    // the longer the clock has run.
    return start ? static_cast<float>(engine::Clock::RealTime()) - *start : 0;
}

}  // namespace game::Util
