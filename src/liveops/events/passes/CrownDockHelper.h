#pragma once

#include <cstdint>
#include <vector>

#include "core/DateTime.h"
#include "core/flow/StateMachine2.h"
#include "liveops/events/buildings/GiftPick.h"
#include "world/entity/EntityHelper.h"

namespace game {

class CrownPassBoatHelper;
class DailyLoginBonusData;

class CrownDockHelperConfig {};  // a marker

// The dock of the treasure passes. Once a day a royal ship brings what the player's passes hold; a tap unloads it and
// sends it away. A crier stands there while more is to come, and rings while a ship waits.
//
// It saves nothing: what it does follows from the passes, which the server keeps.
class CrownDockHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    static int32_t GetLevelForArt(const EntityController& entity);  // of dock and ship, by the player's age

    void UpdateOffScreenNotifications();  // the arrow to the dock, and its icon
    void DisableFTUE();
    // True if the last shipment of a pass has expired and the player hasn't been told yet.
    bool IsMissedFinalClaim() const { return m_isMissedFinalClaimPickShowing; }
    void HandleMissedFinalClaim();

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    void RenderTick() override;
    int GetLevel() const override { return m_level; }
    void SetLevel(int level) override { m_level = level; }
    void UpdateDisplay(bool forceSimulation) override;
    bool CanBeSelected() const override { return IsOpen(); }
    void Select() override;
    void DoDoubleTapAction() override { OpenWindow(); }
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override { return m_pick.IsShown(); }
    void DoHarvest(HarvestOptions) override { CollectTreasures(); }
    std::optional<double> GetQueueTimeLeft() const override { return GetTimeUntilNextClaim(); }

  private:
    enum State : int32_t {
        STATE_NO_ACTIVE_PASS,
        STATE_REGENERATING,  // until the next shipment is due, and the last ship has gone
        STATE_WAIT_TICK,
        STATE_ARRIVING,
        STATE_READY,
        STATE_WAITING_FOR_SERVER,
        NUM_STATES
    };
    // How many shipments of each pass were claimed, in the order of the passes.
    using ClaimCounts = std::vector<std::pair<std::string, int64_t>>;
    using PassList = std::vector<const DailyLoginBonusData*>;

    static bool IsOpen();
    bool Is(State state) const { return m_stateMachine.nextState == state; }

    bool HasPass() const;
    bool AnyTreasurePassActive() const;
    bool AllTreasurePassesFinished() const;
    bool TreasuresReadyToClaim() const;
    double GetTimeUntilNextClaim() const;  // seconds; negative once it is due

    void ChooseState();
    void AwaitClaimTime();
    void AwaitShip();
    void AwaitTap();
    void SpawnBoat(engine::Vector3 place);

    void OpenWindow() const;
    void CollectTreasures();
    void EndClaim(const JsonValue& reply, const ClaimCounts& before, int32_t crownsBefore);
    PassList FindUnloaded(const ClaimCounts& before) const;  // passes with more claims than in `before`
    int32_t CountCrowns(const PassList& unloaded, int32_t crownsBefore) const;
    void QueueFinishedPasses();
    void ShowFinishedPass() const;
    void ShowUnloading(bool areSeveral);
    void SendBoatAway();

    GuitarPick::Icon ChoosePick() const;
    void SetShowTownCrier(bool show, bool isRinging);
    void ShowBar(bool isShown) const;

    StateMachine2 m_stateMachine{NUM_STATES};
    GiftPick m_pick{ec};
    int32_t m_level = 1;
    int32_t m_currTick = 0;
    bool m_isShowingTownCrier = false, m_townCrierIsRinging = false;
    bool m_needsUpdateFtue = false;  // the player hasn't seen the guide to the current kind of passes
    bool m_isMissedFinalClaimPickShowing = false;
};

}  // namespace game
