#pragma once

#include <vector>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

// Lets a moving unit open the gates on its way, and close them behind itself.
class GateControlHelper final : public EntityHelper {
  public:
    using Gates = std::vector<engine::Ref<EntityController>>;

    using EntityHelper::EntityHelper;

    void SetGatesForPath(const Gates& gates);  // in the order of the path
    void SimTick() override;
    bool IsIdle() const { return !m_openedGate && m_gates.empty(); }
    void Reset() override { Forget(); }
    void OnRemovedFromSimulation() override { Forget(); }
    void OnDeath() override { Forget(); }

  private:
    void CloseOpenedGate();
    void Forget();

    Gates m_gates;
    engine::Ref<EntityController> m_openedGate;
};

}  // namespace game
