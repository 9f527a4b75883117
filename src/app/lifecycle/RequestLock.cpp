/*
 * Compares the run stored on taking with the current SoftResetCounter, so a changed counter frees
 * the lock without Release.
 */
#include "app/lifecycle/RequestLock.h"

#include "app/Main.h"
#include "app/MainContext.h"

namespace game {

bool RequestLock::IsHeld() const {
    return m_run == Main::Context().SoftResetCounter;
}

bool RequestLock::TryHold() {
    if (IsHeld()) return false;
    m_run = Main::Context().SoftResetCounter;
    return true;
}

}  // namespace game
