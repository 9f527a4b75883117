#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// The window in which the player chooses a nation.
class NationSelectWinController : public WindowController {
  public:
    PENDING("nations: the window to choose one");
    void UpdateUI() {}
};

}  // namespace game
