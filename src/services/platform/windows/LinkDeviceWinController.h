#pragma once

#include "ui/manager/WindowController.h"

namespace game {

// Moves the city to another device: the one that has it shows a code, and the new one asks for it.
class LinkDeviceWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> activeConfirmButton{this, "activeConfirmButton"},
        activeDenyButton{this, "activeDenyButton"};

    void Init() override;

  private:
    void SetGiveCode();
    void SetEnterCode();
};

}  // namespace game
