#pragma once

#include "engine/ui/InputField.h"
#include "ui/manager/WindowController.h"

namespace game {

// Moves the city to another device: the one that has it shows a code, and the new one asks for it.
class LinkDeviceWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    Part activeWin{this, "activeWin"}, inputWin{this, "inputWin"};
    Part activeConfirmButton{this, "activeConfirmButton"}, activeDenyButton{this, "activeDenyButton"},
        inputConfirmButton{this, "inputConfirmButton"};
    engine::Bound<engine::InputField> inputInput{this, "inputInput"};

    void Init() override;
    void OnEnable() override;

  private:
    void SetGiveCode();
    void SetEnterCode();
    void OnInputConfirm();

    double m_lastConfirmClick = 0;  // game time
};

}  // namespace game
