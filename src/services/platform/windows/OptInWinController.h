#pragma once

#include <functional>
#include <string>

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// Asks for consent. It shows itself.
class OptInWinController : public WindowController {
  public:
    PENDING("accounts: the question for consent");
    void Popup(const std::function<void(bool)>& /*onComplete*/, const std::string& /*title*/,
               const std::string& /*body*/, const std::string& /*accept*/, const std::string& /*decline*/) {}
};

}  // namespace game
