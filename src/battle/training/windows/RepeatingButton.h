#pragma once

#include <functional>

#include "ui/toolkit/ButtonRepeater.h"

namespace game {

// A button that acts once for a tap, and again and again while it is held. Letting go after a hold does nothing more.
class RepeatingButton : public ButtonRepeater {
  public:
    void SetAction(std::function<void()> action);
    void Release() { OnPress(false); }

    void OnPress(bool pressed) override;
    void Update(float seconds) override;
    void OnDisable() override { Release(); }

  private:
    std::function<void()> m_action;
    bool m_hasRepeated = false;  // since the last press, also after Release
};

}  // namespace game
