#pragma once

#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

// What the road bonus adds, over a building that the roads reach.
class RoadBuffIndicatorController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "titleLabel"};
    void SetText(const std::string& text) { titleLabel->SetText(text); }
};

}  // namespace game
