#pragma once

#include "ui/manager/WindowController.h"

namespace game {

// A grid of buttons for developers, each for one tool or cheat. The terminal's command "cheats" opens it.
class DebugWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> button{this, "button"}, buttonGrid{this, "buttonGrid"};

    static void Toggle();
    void Init() override;
};

}  // namespace game
