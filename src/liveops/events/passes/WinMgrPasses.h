#pragma once

#include <string>

#include "engine/Pending.h"
#include "ui/manager/WinMgr.h"

namespace game {
class EntityController;
}  // namespace game

namespace game::WinMgr {

// Why the window of the treasure passes opens, and on which of them. Without an id it is the first by priority.
struct CrownPassRequest {
    bool fromMarketWin = false, fromPromoWin = false, fromFinalClaimWin = false;
    std::string id{};
    bool isLoginBonus = false;  // a pass that the player owns, not an offer
    bool isFinalClaim = false;
};

PENDING("passes of the crown dock: their window");
inline void ShowCrownPassWin(EntityController& /*crownDock*/, const CrownPassRequest&) {}

}  // namespace game::WinMgr
