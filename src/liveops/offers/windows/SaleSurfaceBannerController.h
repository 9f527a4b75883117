#pragma once

#include <cstdint>

#include "engine/ui/Bound.h"

namespace game {

// A label beside a pass's price: how much nearer it would bring a sale that purchases charge up.
class SaleSurfaceBannerController : public engine::Controller {
  public:
    void HideChargeUp() { Object().SetActive(false); }
    void UpdateUI(int32_t cents);  // once the price is known
};

}  // namespace game
