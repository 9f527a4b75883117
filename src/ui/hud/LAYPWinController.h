#pragma once

#include "engine/Component.h"
#include "engine/Pending.h"

namespace game {

// The panel at the HUD's side: the buttons of goals, events and the chat.
class LAYPWinController : public engine::Component {
  public:
    PENDING("the HUD's side panel; HudWin.ui gets it as laypWin");
    void Init() {}
    bool IsInitialized() const { return false; }
    bool IsInitializing() const { return false; }
    void UpdateUI() {}
};

}  // namespace game
