#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// A message to the whole alliance. It shows itself.
class AllianceMessageWinController : public WindowController {
  public:
    PENDING("alliances: the window for a message to all");
    void Show() {}
};

}  // namespace game
