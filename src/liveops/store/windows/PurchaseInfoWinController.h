#pragma once

#include "ui/manager/WindowController.h"

namespace game {

// What the player owns: crowns, with those that were bought and given, and the resources.
class PurchaseInfoWinController : public WindowController {
  public:
    engine::Bound<engine::Label> totalCrowns{this, "totalCrowns"}, paidCrowns{this, "paidCrowns"};
    engine::Bound<engine::Label> giftedCrowns{this, "giftedCrowns"};
    engine::Bound<engine::Label> food{this, "food"}, gold{this, "gold"}, oil{this, "oil"};

    void OnEnable() override;
    void UpdateUI();
};

}  // namespace game
