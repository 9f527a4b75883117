#pragma once

#include <string>

#include "ui/manager/WindowController.h"

namespace game {

// Asks a player without a name for one. The window closes only then, or when another screen takes over.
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
    void Refuse(const char* textId);
    void TakeName(const std::string& name) const;

    bool mIsFtue = false;
};

}  // namespace game
