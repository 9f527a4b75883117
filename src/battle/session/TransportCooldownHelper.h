#pragma once

#include <cstdint>

#include "engine/Ref.h"

namespace game {

class EntityController;

// The wait after a transport's sortie. Times are whole seconds of the game time, which in a battle follows its steps.
class TransportCooldownHelper {
  public:
    void StartCooldown(EntityController& troop);
    void FixedUpdate();  // ends it once less than a second is left
    bool IsCooldownActive() const { return m_isDeployCooldownActive; }
    double GetDeployCooldownTimeRemaining() const;
    const engine::Ref<EntityController>& CurretEntityRef() const { return m_currentEntity; }

  private:
    engine::Ref<EntityController> m_currentEntity;
    bool m_isDeployCooldownActive = false;
    int64_t m_deployCooldownTimeStart = 0;
    int32_t m_deployCooldownDuration = 0;
};

}  // namespace game
