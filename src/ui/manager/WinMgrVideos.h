#pragma once

#include "engine/Pending.h"

namespace game {

// Where the player earns rewards by watching videos and taking up offers.
namespace WinMgr {

PENDING("rewarded videos: their window, and the offer wall");
inline void ToggleDailyVideoWin() {}
inline void OpenOfferWall() {}

}  // namespace WinMgr
}  // namespace game
