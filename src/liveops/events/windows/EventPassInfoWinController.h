#pragma once

#include <functional>

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// Explains a live event's pass.
class EventPassInfoWinController : public WindowController {
  public:
    PENDING("live events: the window about their pass");
    void ShowWin(const std::function<void()>& /*onClose*/) {}
};

}  // namespace game
