/*
 * Derives game time from one shared state, fed by the machine's steady clock or by what Advance()
 * adds. BeginFrame measures the time since the last frame, limits and scales it, and adds it to
 * the game time. TakeFixedStep, called until it returns false, then lets the fixed time catch up
 * in equal steps, and EndFixedSteps restores the frame's own delta.
 */
#include "engine/Clock.h"

#include <algorithm>
#include <chrono>

#include "engine/BootTime.h"

namespace engine {
namespace {

struct ClockState {
    bool manual = false;
    double manualReal = 0;
    int64_t manualUtcStart = 0;
    double lastReal = 0;
    double time = 0, fixedTime = 0;
    float delta = 0, unscaledDelta = 0;
    float frameDelta = 0;
    float scale = 1, step = 0.13f;
    int64_t frame = 0;
};
ClockState s_clock;

double MachineSeconds() {
    // Counts from the first call, not from the start of the process.
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

double Clock::RealTime() {
    return s_clock.manual ? s_clock.manualReal : MachineSeconds();
}
double Clock::Time() {
    return s_clock.time;
}
float Clock::DeltaTime() {
    return s_clock.delta;
}
float Clock::UnscaledDeltaTime() {
    return s_clock.unscaledDelta;
}
int64_t Clock::FrameCount() {
    return s_clock.frame;
}
float Clock::TimeScale() {
    return s_clock.scale;
}
void Clock::SetTimeScale(float scale) {
    // Time can't run backwards. In this order of arguments max() also turns a NaN into 0.
    s_clock.scale = std::max(0.0f, scale);
}
float Clock::FixedStep() {
    return s_clock.step;
}
void Clock::SetFixedStep(float seconds) {
    // A step of zero would be due for ever in TakeFixedStep().
    s_clock.step = std::max(0.001f, seconds);
}

int64_t Clock::UtcMilliseconds() {
    if (s_clock.manual) return s_clock.manualUtcStart + static_cast<int64_t>(s_clock.manualReal * 1000.0);
    using namespace std::chrono;
    // Later changes of the device's clock don't count, or they would finish every job.
    static const int64_t boot =
        duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count() - MillisecondsSinceBoot();
    return boot + MillisecondsSinceBoot();
}

void Clock::UseManualTime(int64_t utcMilliseconds) {
    s_clock.manual = true;
    s_clock.manualReal = 0;
    s_clock.manualUtcStart = utcMilliseconds;
    s_clock.lastReal = 0;
}

void Clock::UseMachineTime() {
    s_clock.manual = false;
    // Otherwise the next frame would count the gap between the two clocks as time passed.
    s_clock.lastReal = MachineSeconds();
}

bool Clock::IsManual() {
    return s_clock.manual;
}
void Clock::Advance(double seconds) {
    s_clock.manualReal += std::max(0.0, seconds);
}

void Clock::BeginFrame() {
    const double now = RealTime();
    // The limit applies before the scale: a stall of 2 seconds counts as 0.33, and at scale 2 as
    // 0.66.
    s_clock.unscaledDelta = static_cast<float>(std::clamp(now - s_clock.lastReal, 0.0, double{MAX_FRAME}));
    s_clock.lastReal = now;
    s_clock.frameDelta = s_clock.delta = s_clock.unscaledDelta * s_clock.scale;
    s_clock.time += s_clock.delta;
    ++s_clock.frame;
}

bool Clock::TakeFixedStep() {
    // With a step of 0.13 and a first frame of 0.33, steps end at 0.13 and 0.26; the remaining
    // 0.07 waits for the next frame.
    if (s_clock.fixedTime + s_clock.step > s_clock.time) return false;
    s_clock.fixedTime += s_clock.step;
    s_clock.delta = s_clock.step;
    return true;
}

void Clock::EndFixedSteps() {
    s_clock.delta = s_clock.frameDelta;
}

void Clock::Reset() {
    s_clock = {};
}

}  // namespace engine
