#pragma once

#include "engine/Component.h"
#include "engine/Pending.h"

namespace game {

// The HUD's panel with the player's trade goods.
class InventoryWinController : public engine::Component {
  public:
    PENDING("the inventory's panel; HudWin.ui gets it as inventoryWin and inventoryWinWW");
    void Init() {}
    void Show() {}
    void UpdateUI() {}
};

}  // namespace game
