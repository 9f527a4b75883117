#pragma once

#include <optional>
#include <string>
#include <vector>

#include "battle/paths/WaypointHelper.h"
#include "core/flow/StateMachine.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"
#include "world/visitors/SupplyDropLoot.h"

namespace game {

class EmissaryHelperConfig;
class GuitarPickController;

class EmissaryGuardHelperConfig {};  // a marker

// Someone who fades in, walks to a place in the city and stands there.
class VisitorHelper : public EntityHelper {
  public:
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_MOVING = "state_moving",
                                *STATE_WORKING = "state_working";

    explicit VisitorHelper(EntityController& entity) : EntityHelper(entity), m_waypointer(entity) {}

    void SetWaypointDestination(engine::Vector3 destination);
    void InitOnceOnCreateNew() override;
    void Reset() override;
    void SimTick() override;

  protected:
    virtual void OnArrive() {}  // before he fades in
    void Enter(const char* state);

    StateMachine m_stateMachine;

  private:
    WaypointHelper m_waypointer;
    int m_fadeSteps = 0;
};

class EmissaryGuardHelper final : public VisitorHelper {
  public:
    using VisitorHelper::VisitorHelper;
};

// The visitor of a new age. A tap makes him drop a box and his other gifts, and leave.
class EmissaryHelper final : public VisitorHelper {
  public:
    static constexpr const char *STATE_WAITING = "state_waiting", *STATE_FINISHED = "state_finished";
    static constexpr float EMISSARY_PREFERRED_OFFSET = 19;  // cells that he walks at least

    using VisitorHelper::VisitorHelper;

    void FlagAsWaiting() { Enter(STATE_WAITING); }  // until a guided sequence lets him come
    void LeaveWaitingState();
    bool IsFTUEEmissary() const;
    const std::string& GetShipmentName() const { return m_shipmentName; }
    void SetShipmentName(const std::string& name) { m_shipmentName = name; }

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    bool CanHarvest() const override { return m_stateMachine.currentState == STATE_WORKING; }
    bool ShouldHarvestOnTap() const override { return CanHarvest(); }
    void DoHarvest(HarvestOptions options) override;

  private:
    const EmissaryHelperConfig& Config() const;
    void OnArrive() override;
    engine::Vector3 FindDestination() const;
    void UpdateFinishPick();
    void RequestBox();
    void HandleReply(const JsonValue& reply);
    EntityController* Drop(TagEnum kind) const;
    void DropRewards();
    void Leave();

    std::string m_shipmentName;
    std::optional<engine::Vector3> m_finalDestination;
    std::vector<engine::Ref<EntityController>> m_guards;
    engine::Ref<GuitarPickController> m_finishPick;
    std::optional<SupplyDropLoot> m_supplyDropData;  // also none if that age's box was already taken
    bool m_isRequestInFlight = false, m_hasReply = false;
    bool m_droppingRewards = false;  // he was tapped
};

}  // namespace game
