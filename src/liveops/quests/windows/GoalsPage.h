#pragma once

#include "engine/ui/Bound.h"

namespace game {

// A page of the goals window. While a claim's animation plays, the page can be neither closed nor left.
class GoalsPage : public engine::Controller {
  public:
    static constexpr float animationLength = 1.7f;  // seconds

    bool CanClose() const { return m_allowClose; }
    void RequestClose() { m_requestedClose = true; }  // the window closes when the lock ends
    void LockDuringAnimation();
    void AllowClose();
    void OnDisable() override;

  private:
    bool m_allowClose = true, m_requestedClose = false;
    engine::TaskHandle m_lock;
};

}  // namespace game
