#pragma once

#include "battle/ai/ITroopHelperHelper.h"
#include "engine/Pending.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
class TroopHelper;

// Walks a unit to its camp.
class TroopHelper_HomeHelper final : public ITroopHelperHelper {
  public:
    PENDING("training: units walk to their camp and wait there");
    explicit TroopHelper_HomeHelper(TroopHelper&) {}

    void Reset() { home = nullptr; }
    bool CanSalute() const { return false; }
    void CancelPathingHome() {}
    void SimTick() override {}
    void PathTo(engine::Vector3, const std::function<void()>&) override {}
    UnitNodeCostData GetUnitNodeCostData() const override { return {}; }

    engine::Ref<EntityController> home;
};

}  // namespace game
