#pragma once

#include "ui/manager/WindowController.h"

namespace game {

class ShowMeSlotController;

// The advisor's recommendations as a panel of the HUD, one for each category. Its button opens it when it is held.
class AdvisorWinController : public WindowController {
  public:
    void Init() override;
    void OnEnable() override;

  private:
    engine::Bound<engine::Label> recommendedUpgradesLabel{this, "recommendedUpgradesLabel"};
    engine::BoundList<ShowMeSlotController> m_slots{this, "advisorSlot"};
};

}  // namespace game
