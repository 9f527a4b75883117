#pragma once

#include <string>

#include "ui/manager/WindowController.h"

namespace game {

// Who plays without a name chooses one here. Only that closes the window, or another screen that takes over.
class PickNameWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> okButton{this, "okButton"};
    engine::Bound<engine::InputField> nameInput{this, "nameInput"};
    engine::Bound<engine::Label> errorLabel{this, "errorLabel"};

    void Init() override;
    void OnEnable() override {}  // the back key passes it over
    void OnDisable() override {}
    void Show(bool isFtue);  // isFtue: a guided sequence waits for the name

  private:
    void OnOk();
    void TakeName(const std::string& name) const;

    bool mIsFtue = false;
};

}  // namespace game
