#pragma once

#include "engine/Pending.h"
#include "liveops/events/windows/WinMgrEvents.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "ui/manager/WinMgr.h"

// Stand-ins for operations on windows that aren't built yet. Opening the others is in Showing.inc.
namespace game::WinMgr {

PENDING("windows: the alliance war");
inline void ShowWorldWar(bool /*returningFromBattle*/) {}

}  // namespace game::WinMgr
