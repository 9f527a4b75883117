#pragma once

#include <cstdint>
#include <string_view>

// Small developer's aids: named times of the start, and numbers for objects.
namespace game {

class EntityController;

namespace Util {

inline constexpr int32_t STOP_WATCH_START = 0;
inline constexpr int32_t STOP_WATCH_END = 1;
inline constexpr std::string_view UnknownString = "???";

// The start-up stopwatch's seconds, kept under a name: the last ones, or all of an event that happens repeatedly.
void StopWatchLog(std::string_view eventName, int32_t startOrEnd);
void StopWatchLogDelta(std::string_view eventName, int32_t startOrEnd);
void ShowStopWatchData();

int32_t RegisterObjectReferenceForDebug(const void* object);
int32_t GetObjectReferenceDebugID(const void* object);  // -1: not registered
void ResetDebugReferenceTracker();

void MyLog(std::string_view category, const EntityController* entity);
void StarveCPU(double milliseconds);  // keeps the calling thread busy

constexpr std::string_view DEBUGSTRING(std::string_view) {
    return UnknownString;
}
constexpr std::string_view GetMethodName(int32_t, int32_t) {
    return UnknownString;
}

}  // namespace Util
}  // namespace game
