#pragma once

#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

// Shows the road bonus above a connected building.
class RoadBuffIndicatorController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "titleLabel"};
    void SetText(const std::string& text) { titleLabel->SetText(text); }
};

}  // namespace game
