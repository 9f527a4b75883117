#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class GuitarPickController;

class PortHelperConfig {};  // a marker

// The dock from which expeditions leave. It keeps their crews busy for as long as the server's record says so. A ship
// lies there unless all are away, and an icon shows when one has come back.
class PortHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    static void UpdateCrewsAtHome();
    bool IsOnExpedition() const { return !m_crews.empty(); }
    int GetShortestExpeditionIdx() const;  // -1: no ship is away
    void ApplyLibraryDependentStats() {}   // bonuses are read when a ship leaves
    void OnBoatIsAtDock() { m_isPickDismissed = false; }
    void DismissGuitarPick();  // until a boat comes in

    // --- one slot, or all. Times are seconds.
    void StartExpedition(int idx);
    void ClaimExpedition(int idx, bool instantFinish);
    double GetExpeditionTime(int idx) const;
    double GetExpeditionTimeLeft(int idx) const;
    double GetExpeditionTimeLeftAll() const;
    double GetUnavailableExpeditionTime() const;  // until the first empty slot gets an offer; 0: none is empty
    int GetUnavailableExpeditionCost() const;
    bool CanActivateUnavailableExpedition() const;
    void ActivateUnavailableExpeditionSlot(int idx);

    void Reset() override;
    void OnRemovedFromSimulation() override;
    void OnLevelUp(bool instantUpgrade) override;
    void SimTick() override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void DoDoubleTapAction() override;
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override { return CanHarvest(); }
    void DoHarvest(HarvestOptions) override { DoDoubleTapAction(); }
    std::optional<double> GetQueueTimeLeft() const override;
    // Crowns for the expeditions that end first, until so many citizens are free; at least one. These are the ones that
    // DoJobBuyThrough ends.
    int GetBuyThroughCostByCitizens(int numCitizens);
    const std::vector<int>& GetSlotsToFinish() const { return m_slotsToFinish; }
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;

  private:
    bool IsOpen() const;
    void UpdateCrews();
    void UpdateBoat();

    std::map<int32_t, int32_t> m_crews;  // citizens by the expedition's id
    std::vector<int> m_slotsToFinish;    // for GetBuyThroughCostByCitizens
    engine::Ref<GuitarPickController> m_guitarPick;
    engine::Ref<EntityController> m_boat;
    bool m_hadBoat = false;  // the first boat in a world is placed without sailing in
    bool m_isPickDismissed = false;
};

}  // namespace game
