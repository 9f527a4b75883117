#pragma once

#include <vector>

#include "engine/Ref.h"
#include "world/citizens/CitizenJob.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

class GoodyCampHelperConfig {
  public:
    explicit GoodyCampHelperConfig(const BXmlNode& node);

    int numCitizens = 0;
    float negotiateTime = 0;           // seconds
    std::vector<DeltaConfig> rewards;  // kinds of mercenaries, and how many
};

// A camp of mercenaries on the map. Citizens talk to them for a while; then they join the player's mercenary camp, if
// it has room. Until then they stand around their fire.
class GoodyCampHelper final : public CitizenJob {
  public:
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_COLLECTING = "state_collecting",
                                *STATE_CLEANING_UP = "cleaning_up";

    explicit GoodyCampHelper(EntityController& entity)
        : CitizenJob(entity, CitizenLedgerInfo::TargetType::camp, STATE_IDLE, STATE_COLLECTING) {}

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    void RenderTick() override;

    bool IsCollecting() const { return WillBe(STATE_COLLECTING); }
    TagEnum GetMercType() const;
    int GetRewardAmount() const;  // the room that they take
    bool CanCollect() const;
    void StartCollect();
    void FinishCollect();
    void CancelExplore();
    void ShowMercInfo();

    std::string GetJobType() const override { return "TALKING"; }
    double GetJobTimeTotal(int) const override { return Config().negotiateTime; }
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;

    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

  private:
    const GoodyCampHelperConfig& Config() const;
    int GetConfigCitizens() const override { return Config().numCitizens; }
    void CancelJob() override { CancelExplore(); }
    bool HasRoom() const;
    void PlaceFigures();
    void TryToRecruit();

    std::vector<engine::Ref<EntityController>> m_myTroops;  // made anew with each load
    bool m_buyThroughFlag = false;                          // bought: it ends with the next step
};

}  // namespace game
