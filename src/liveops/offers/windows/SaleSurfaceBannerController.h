#pragma once

#include <cstdint>

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

// Beside a pass's price: how much nearer it would bring a sale that purchases charge up. The template part is
// `saleSurfaceBanner` (data/ui/offers/bannerParts.ui).
class SaleSurfaceBannerController : public engine::Controller {
  public:
    engine::Bound<engine::Label> chargeUpInfoLabel{this, "chargeUpInfoLabel"};

    void Init() { HideChargeUp(); }
    void HideChargeUp() { Object().SetActive(false); }
    void UpdateUI(int32_t cents);
};

}  // namespace game
