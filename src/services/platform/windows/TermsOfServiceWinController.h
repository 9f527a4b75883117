#pragma once

#include <functional>

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// Asks a new player to accept the terms of service.
class TermsOfServiceWinController : public WindowController {
  public:
    PENDING("terms of service: their window");
    void Show(const std::function<void()>& /*onAccept*/) {}
};

}  // namespace game
