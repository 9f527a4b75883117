#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

// Trade goods, and what is made of them. It shows itself.
class CollectionsWinController : public WindowController {
  public:
    PENDING("collections: their window");
    void Show(EntityController& /*trader*/, bool /*isTempleBattlePrep*/) {}
    void UpdateUI() {}
    void ResetInfoBoxes() {}
};

}  // namespace game
