#pragma once

#include <cstdint>

#include "liveops/offers/windows/SpecialDealPanelController.h"
#include "ui/manager/WindowController.h"

namespace game {

// A special deal in a window of its own.
class SpecialDealWinController : public WindowController {
  public:
    engine::Bound<SpecialDealPanelController> deal{this, "deal"};

    void Init() override;
    void ShowSpecialDeal(int32_t id);
    void SetApplicableWorkerSpecialDeal();

    // Deals that a crash has interrupted are finished at the next start.
    static void RegisterSpecialDealCallbacks();
};

}  // namespace game
