/*
 * Treats a lock as held only while its number equals the shared count, so raising the count frees
 * them all.
 */
#include "server/RequestLock.h"

#include <utility>

namespace game {
namespace {

int32_t s_timesFreed = 0;

}  // namespace

void RequestLock::FreeAll() {
    ++s_timesFreed;
}

bool RequestLock::IsHeld() const {
    return m_time == s_timesFreed;
}

bool RequestLock::TryHold() {
    return std::exchange(m_time, s_timesFreed) != s_timesFreed;
}

}  // namespace game
