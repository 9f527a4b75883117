#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// The window from which the port's ships are sent out.
class ExpeditionWinController : public WindowController {
  public:
    PENDING("expeditions: their window");
    void UpdateUI() {}
};

}  // namespace game
