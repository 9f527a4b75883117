#pragma once

#include <cstdint>

#include "engine/Math.h"

namespace game {

// Times the hints that float over a building. They come less and less often until the player uses the building. A due
// hint is shown with some chance, and surely if the one before was skipped.
class Reminder {
  public:
    static constexpr engine::Color GREEN{0, 1, 0, 1}, CYAN{0, 1, 1, 1}, YELLOW{1, 1, 0.25f, 1};

    explicit Reminder(int32_t chancePercent = 60) : m_chancePercent(chancePercent) {}

    void Restart();
    bool IsDue() const;
    // Begins the next, longer wait. Returns whether the hint that was due is to be shown.
    bool Advance(bool hasReason);

  private:
    void Wait(double seconds);

    double m_reminderStartTime = 0, m_reminderInterval = 0;
    int32_t m_chancePercent;
    bool m_force = false;
};

}  // namespace game
