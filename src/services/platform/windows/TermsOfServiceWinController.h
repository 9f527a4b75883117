#pragma once

#include <functional>

#include "ui/manager/WindowController.h"

namespace game {

// A new player has to accept the terms of use. Until then the login doesn't go on, and nothing else closes it.
class TermsOfServiceWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> termsButton{this, "termsButton"}, privacyButton{this, "privacyButton"},
        acceptButton{this, "acceptButton"};

    void Init() override;
    void Close() override {}  // the back key can't close it
    void Show(std::function<void()> onAccept);

    static inline bool areAccepted = false;  // the players of scenarios have accepted them

  private:
    void Accept();

    std::function<void()> m_onAcceptCallback;
};

}  // namespace game
