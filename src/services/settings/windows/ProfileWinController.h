#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// The player's statistics.
class ProfileWinController : public WindowController {
  public:
    PENDING("the player's profile: its window");
};

}  // namespace game
