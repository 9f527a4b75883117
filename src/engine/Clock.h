#pragma once

#include <cstdint>

namespace engine {

// The one source of time. It follows the machine's clocks, or only what Advance() adds, so that a test or a headless
// run decides itself how fast time passes. Times are seconds.
class Clock {
  public:
    static double RealTime();  // since start, whatever the time scale
    static double Time();      // game time: scaled, stops while the game is paused

    static float DeltaTime();  // of this frame, scaled; during a fixed step the step's length
    static float UnscaledDeltaTime();
    static int64_t FrameCount();

    static float TimeScale();
    static void SetTimeScale(float scale);
    static float FixedStep();
    static void SetFixedStep(float seconds);  // takes effect with the next step

    // Since 1970: the device's clock as it was at the program's start, and the time since then, also while it slept.
    static int64_t UtcMilliseconds();

    // Manual time: nothing moves but by Advance().
    static void UseManualTime(int64_t utcMilliseconds);
    static void UseMachineTime();
    static bool IsManual();
    static void Advance(double seconds);

    // Called by the frame loop only.
    static void BeginFrame();
    static bool TakeFixedStep();  // true while another fixed step is due
    static void EndFixedSteps();

    static void Reset();  // back to the start, for tests

  private:
    static constexpr float MAX_FRAME = 0.33f;  // a longer frame counts as this, so that a stall never piles up steps
};

}  // namespace engine
