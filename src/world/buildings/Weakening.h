#pragma once

#include "engine/Math.h"

namespace game {

class EntityController;

// For some seconds of a battle an entity blinks and takes more damage.
class Weakening {
  public:
    static constexpr engine::Color HEALTH_BAR_COLOR{1, 1, 1, 1};

    explicit Weakening(EntityController& entity) : ec(entity) {}

    void Reset();
    void Start(double duration, float percent);  // anew, if it runs
    void Stop();                                 // if it runs
    void Tick();                                 // once per fixed step
    bool IsOn() const { return m_weakened; }
    float DamageTakenBonus() const { return m_amountWeakened / 100; }

  private:
    EntityController& ec;
    bool m_weakened = false;
    float m_amountWeakened = 0;  // percent
    double m_durationWeakened = 0, m_startTimeWeakened = 0;
    double m_attackTime = 0;  // what the fixed steps since the last reset add up to
};

}  // namespace game
