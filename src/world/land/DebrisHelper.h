#pragma once

#include "world/citizens/CitizenJob.h"

namespace game {

class DebrisHelperConfig;

// A tree or a rock on the player's land. Citizens clear it away for a price; it gives experience, and now and then some
// crowns or an animal.
class DebrisHelper final : public CitizenJob {
  public:
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_CLEARING = "state_clearing";

    explicit DebrisHelper(EntityController& entity)
        : CitizenJob(entity, CitizenLedgerInfo::TargetType::debris, STATE_IDLE, STATE_CLEARING) {}

    void InitOnceOnCreateNew() override;
    void OnAddedToSimulation() override;
    void RenderTick() override;

    bool IsBeingCleared() const { return WillBe(STATE_CLEARING); }
    bool CanClear() const;
    void StartClear();
    void FinishClear();
    void CancelClear();  // half of the price comes back

    double GetClearTime() const;  // seconds
    TagEnum GetCostType() const;
    int GetCostAmount() const;
    std::pair<TagEnum, int> GetRefund() const override { return {GetCostType(), GetCostAmount() / 2}; }

    std::string GetJobType() const override { return "CLEARING"; }
    double GetJobTimeTotal(int) const override { return GetClearTime(); }
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;
    void DoFreeBuyThrough(bool) override { FinishClear(); }
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

  private:
    const DebrisHelperConfig& Config() const;
    int GetConfigCitizens() const override;
    void CancelJob() override { CancelClear(); }
    void TryToClear();
    void AskToCancelClear();
    void GiveRewards();
    int CrownReward();
    void TryToSpawnAnimal();
};

}  // namespace game
