#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

// Says over a building what the roads around it add.
class RoadBuffIndicatorController : public engine::Controller {
  public:
    engine::Bound<engine::Label> label{this, "label"};

    void SetText(std::string_view text) { label->SetText(text); }
};

}  // namespace game
