#pragma once

#include "engine/Component.h"
#include "engine/Pending.h"

namespace game {

// The ring under the unit that the player has selected in a battle.
class SelectedUnitCircle : public engine::Component {
  public:
    PENDING("battles: the ring under a selected unit");
    void OnRemovedFromSimulation() {}
};

}  // namespace game
