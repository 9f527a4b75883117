/*
 * Lets a request begin only when the last one has ended and two seconds have passed since it
 * began; a refused attempt shows a message and leaves the start time alone.
 */
#include "social/alliance/RequestGuard.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {

bool RequestGuard::TryBegin() {
    constexpr double PAUSE_SECONDS = 2;
    if (IsUnderWay() || Main::getTime() - m_begunAt < PAUSE_SECONDS) {
        GlobalMessage::Add(Extensions::Colorized(MiscMessageMgr::GetWithLoc("action_cooldown"), UIMarkup::errorColor));
        return false;
    }
    m_begunAt = Main::getTime();
    return m_request.TryHold();
}

}  // namespace game
