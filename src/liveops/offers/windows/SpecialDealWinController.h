#pragma once

#include "engine/Pending.h"
#include "engine/ui/Label.h"
#include "ui/manager/WindowController.h"

namespace game {

// The window of an offer made to one player.
class SpecialDealWinController : public WindowController {
  public:
    PENDING("special deals: their window, and what follows their purchase");
    static void RegisterSpecialDealCallbacks() {}
};

}  // namespace game
