#pragma once

#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

// A message of a leader to the whole alliance. The window opens itself.
class AllianceMessageWinController : public WindowController {
  public:
    engine::Bound<engine::InputField> subjectInput{this, "subjectInput"}, bodyInput{this, "bodyInput"};
    engine::Bound<engine::Image> crestSprite{this, "crestSprite"};
    engine::Bound<engine::SceneObject> sendButton{this, "sendButton"};

    void Init() override;
    void Show();

  private:
    void Send();
};

}  // namespace game
