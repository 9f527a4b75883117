#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

// The vault's window.
class VaultWinController : public WindowController {
  public:
    PENDING("the vault: its window");
    void Show(EntityController& /*vault*/) {}
};

}  // namespace game
