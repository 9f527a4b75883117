#pragma once

#include <string_view>

#include "engine/Math.h"

namespace game {

class EntityController;

// Floats a text over a building that could be training, at intervals that grow.
class TrainingReminder {
  public:
    static constexpr engine::Color CYAN{0, 1, 1, 1}, GREEN{0, 1, 0, 1};

    void Restart();  // with the shortest interval
    bool IsDue() const;
    // Shows the text at random, but always if the last call didn't.
    void Remind(const EntityController& building, std::string_view textId, engine::Color color);
    void Postpone();

  private:
    double m_reminderStartTime = 0, m_reminderInterval = 0;  // seconds
    bool m_force = false;
};

}  // namespace game
