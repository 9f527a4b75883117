#pragma once

#include <string>

#include "core/flow/StateMachine2.h"
#include "core/io/JsonValue.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"
#include "world/visitors/ShipVoyage.h"

namespace game {

class GuitarPickController;
struct VictoryReward;

class LeagueBoatHelperConfig {};  // a marker

// The boat that brings a league's members a choice of rewards. It sails to the dock, waits for a tap, and leaves when
// the server has agreed to the choice.
class LeagueBoatHelper final : public EntityHelper {
  public:
    explicit LeagueBoatHelper(EntityController& entity)
        : EntityHelper(entity), m_voyage(entity), m_stateMachine(NUM_STATES) {}

    void GenerateLeagueRewards(const JsonValue& rewards);  // inventory key to amount

    int GetLevel() const override { return m_leagueId < 0 ? 1 : m_leagueId + 1; }  // selects the boat's picture
    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override { return IsWaiting(); }
    void DoHarvest(HarvestOptions options) override;

  private:
    enum State : int32_t { IDLE, ARRIVING, READY_TO_TAP, RETURNING, CLEANING_UP, NUM_STATES };

    bool IsWaiting() const { return m_stateMachine.currentState == READY_TO_TAP; }
    void GoTo(State next);  // and saves it
    void Sail();
    void Wait();
    void ShowPick(bool isShown);
    void Claim();
    void HandleClaim(const JsonValue& data);
    void Receive(const VictoryReward& reward, const JsonValue& mailbox);
    void ShowResource(TagEnum resource, int32_t received);
    void DestroyMe();

    ShipVoyage m_voyage;
    StateMachine2 m_stateMachine;
    engine::Ref<GuitarPickController> m_finishPick;
    bool m_isFading = false, m_isClaiming = false;
    int32_t m_leagueId = -1, m_leagueDivision = -1;  // of the player when the rewards were made
    JsonValue m_rewards;
    std::string m_chosen;  // the chosen reward; the claim is repeated until the server answers
};

}  // namespace game
