#pragma once

#include <string>

#include "ui/manager/WinMgr.h"

namespace game {
class EntityController;
}  // namespace game

namespace game::WinMgr {

// Why the window of the treasure passes opens, and on which of them. Without an id it is the first by priority.
struct CrownPassRequest {
    bool fromMarketWin = false, fromPromoWin = false, fromFinalClaimWin = false;
    std::string id{};           // of an offer, or of a pass that the player owns
    bool isFinalClaim = false;  // no shipment of the pass is left: the player takes leave of it
};
void ShowCrownPassWin(EntityController& crownDock, const CrownPassRequest& request);
void ShowTreasurePassOffer(const std::string& passId);  // from a mail

}  // namespace game::WinMgr
