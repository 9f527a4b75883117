#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "engine/Task.h"

namespace engine {
class Component;
}

// Callbacks that run later. They outlast a pause of the application, unless they are given a component to end with.
namespace game::Util {

using Action = std::function<void()>;

// Wait for fixed steps. Everything that affects the simulation must use these. 0 steps run the callback inside the
// call.
engine::Task WaitSecondsDeterministic(float seconds, Action OnComplete);  // not started
void WaitForNextFrame(Action OnComplete);                                 // one fixed step
void WaitForFrames(int32_t frames, Action OnComplete);
void WaitForUI(Action OnComplete);  // long enough for a window to lay itself out

// Game time, scaled.
engine::Task WaitSecondsTask(float time, Action OnComplete);  // not started
void WaitSeconds(float time, Action OnComplete, std::string_view profileName = {});
void WaitSeconds(engine::Component* mb, float time, Action OnComplete, std::string_view profileName = {});
void DEBUGONLY_RepeatEverySecond(float repeatInterval, Action func);
void StopTimedCallbacks();  // those without a component, when their world is discarded

// Real time: co_await it inside a task of one's own.
engine::Task WaitForRealSeconds(float time);
// Ends when the condition holds, at once if it does already, and at the latest after so much time.
engine::Task WaitAtMost(float time, std::function<bool()> condition);

void StartRecordTime(std::string_view id);
float GetTimePassed(std::string_view id);  // real seconds since StartRecordTime; 0 without one

}  // namespace game::Util
