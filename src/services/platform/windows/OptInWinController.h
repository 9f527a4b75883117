#pragma once

#include <functional>
#include <string>

#include "ui/manager/WindowController.h"

namespace game {

// Asks for consent. The window opens itself. The back key closes it without an answer.
class OptInWinController : public WindowController {
  public:
    engine::Bound<engine::Label> BodyLabel{this, "BodyLabel"}, AcceptLabel{this, "AcceptLabel"},
        DeclineLabel{this, "DeclineLabel"};
    engine::Bound<engine::SceneObject> AcceptButton{this, "AcceptButton"}, DeclineButton{this, "DeclineButton"};

    void Init() override;
    void Popup(std::function<void(bool)> onComplete, const std::string& title, const std::string& body,
               const std::string& accept, const std::string& decline);  // no text: no such button

  private:
    void OnButtonClicked(bool accepted);

    std::function<void(bool)> m_onComplete;
};

}  // namespace game
