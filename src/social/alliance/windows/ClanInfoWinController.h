#pragma once

#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

// For developers: the names of the members of the player's alliance.
class ClanInfoWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> memberGrid{this, "memberGrid"};
    engine::Bound<engine::Label> memberSlot{this, "memberSlot"};

    void OnEnable() override;
};

}  // namespace game
