#pragma once

#include "engine/Pending.h"
#include "world/citizens/CitizenJob.h"

namespace game {

struct BXmlNode;

class GoodyHutHelperConfig {
  public:
    explicit GoodyHutHelperConfig(const BXmlNode& node);

    int numCitizens = 0;
    float time = 0;  // seconds
    TagEnum resourceKey{};
    int fixedRewardValue = 0;  // the middle of the range, unless the amount is fixed
    bool fixedAmount = false;
};

// A crate on the map. Citizens open it, it pays its resource and is gone.
class GoodyHutHelper final : public CitizenJob {
  public:
    PENDING("land: ruins with several explorations, mystery rewards, rewards of goods, selling, and huts in battle");
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_COLLECTING = "state_collecting",
                                *STATE_CLEANING_UP = "cleaning_up";

    explicit GoodyHutHelper(EntityController& entity)
        : CitizenJob(entity, CitizenLedgerInfo::TargetType::hut, STATE_IDLE, STATE_COLLECTING) {}

    const GoodyHutHelperConfig& Config() const;
    void InitOnceOnCreateNew() override;
    void OnAddedToSimulation() override;
    void RenderTick() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

    int GetRewardAmount() const { return Config().fixedRewardValue; }
    std::pair<int, int> GetRewardRange() const;
    bool IsCollecting() const { return WillBe(STATE_COLLECTING); }
    void FinishCollect();

    std::string GetJobType() const override { return "GATHERING"; }
    double GetJobTimeTotal(int) const override { return Config().time; }
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;
    void DoFreeBuyThrough(bool) override { FinishCollect(); }

  private:
    int GetConfigCitizens() const override { return Config().numCitizens; }
    void TryToCollect();
    void GiveReward();
    void CleanUp();
};

}  // namespace game
