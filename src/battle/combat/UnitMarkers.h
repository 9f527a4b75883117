#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

PENDING("battle screens: the circle under a selected unit, and the arrow that shows where it goes");

class SelectedUnitCircle : public engine::Component {
  public:
    void OnRemovedFromSimulation() {}
};

struct MovementArrowAnimation {
    static void ShowAt(engine::Vector2 /*pixel*/) {}
};

}  // namespace game
