#pragma once

#include <cstdint>
#include <span>

#include "engine/Ref.h"

namespace game {

class EntityController;
class PlayerModel;

// The attacker's healing blessing: heals every attacking unit once per pulse. Times are seconds of the battle timer.
class AttackerBlessingMgr {
  public:
    struct Pulse {
        float m_timeLastStart = 0;
        float m_delay = 0;

        Pulse() = default;
        explicit Pulse(float delay) : m_delay(delay) {}
        void Reset() { *this = {}; }
        bool CanTrigger(float curTime) const { return m_delay <= curTime - m_timeLastStart; }
        void SetTimeOfLastStart(float time) { m_timeLastStart = time; }
        float GetDelay() const { return m_delay; }
        float GetRemainingCooldownTime(float curTime) const { return m_timeLastStart + m_delay - curTime; }
    };

    void Init(const PlayerModel& pm);
    bool Initalized() const { return m_initalized; }
    void UpdatePulsesFlags(float battleTimer);
    void ApplyBlessing(std::span<const engine::Ref<EntityController>> units) const;
    void UpdatePulsesTimes(float battleTimer);

  private:
    bool m_initalized = false;
    bool m_medicBlessingFlag = false;  // the pulse fires in this step
    int32_t m_medicBlessingBonus = 0;  // health per unit and pulse
    Pulse m_medicBlessingPulse;
};

}  // namespace game
