#pragma once

#include "engine/Math.h"

namespace game {

// Times the hints that float over a building. They come less and less often until the player uses the building. A due
// hint is shown with a chance of 60 percent, and surely if the one before was skipped.
class Reminder {
  public:
    static constexpr engine::Color GREEN{0, 1, 0, 1}, CYAN{0, 1, 1, 1};

    void Restart();
    bool IsDue() const;
    // Begins the next, longer wait. Returns whether the hint that was due is to be shown.
    bool Advance(bool hasReason);

  private:
    void Wait(double seconds);

    double m_reminderStartTime = 0, m_reminderInterval = 0;
    bool m_force = false;
};

}  // namespace game
