#pragma once

#include <cstdint>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// One resource in the HUD: its shown amount follows the true one smoothly, beside the city's capacity.
class HudCounter : public engine::Controller {
  public:
    engine::Bound<engine::Label> curAmount{this, "curAmount"}, maxAmount{this, "maxAmount"};
    engine::Bound<engine::ProgressBar> progressBar{this, "progressBar"};

    void SetTarget(int32_t value);
    void SetMax(int32_t value);
    void Follow(float seconds);

  private:
    double m_shown = 1;
    int32_t m_target = 0, m_maximum = -1;  // -1: not told yet
    bool m_dirty = true;
};

}  // namespace game
