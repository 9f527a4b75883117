#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

// Lets the player choose another wonder.
class WonderReplaceWinController : public WindowController {
  public:
    PENDING("wonders: the window that replaces one");
    void OnShow(EntityController& /*wonder*/) {}
};

}  // namespace game
