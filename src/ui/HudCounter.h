#pragma once

#include <cstdint>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// One resource in the HUD: its amount runs after the true one, beside how much the city can hold.
class HudCounter {
  public:
    // With the names of its widgets.
    HudCounter(engine::Controller* hud, const char* container, const char* current, const char* max, const char* bar);

    engine::SceneObject& Container() const { return *m_container; }
    void SetTarget(int32_t value);
    void SetMax(int32_t value);
    void Update(float seconds);
    double ShownValue() const { return m_shown; }

  private:
    engine::Bound<engine::SceneObject> m_container;
    engine::Bound<engine::Label> m_current, m_max;
    engine::Bound<engine::ProgressBar> m_progressBar;
    double m_shown = 1;
    int32_t m_target = 0, m_maximum = 1;
    bool m_dirty = true;
};

}  // namespace game
