#pragma once

#include "ui/speedups/SpeedableTarget.h"

namespace game {

struct ExpeditionConfig;

// An expedition that is under way, for the speed-up window and the list of running jobs.
class ExpeditionJob final : public SpeedableTarget {
  public:
    explicit ExpeditionJob(const ExpeditionConfig& mission);
    static void ListRunning(List& jobs);

    std::string GetDescription() const override;
    int32_t GetCitizenCost() const override;
    int32_t GetCitizenCostOriginal() const override { return m_originalCitizens; }
    double GetTotalTime() const override;
    bool IsSpeedUpInFlight() const override;
    void ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) override;
    void DoBuyThrough() override;

  private:
    double ReadTimeLeft() const override;
    bool HasFreeMinutes() const override { return false; }
    TagEnum GetItemTag() const override { return TagEnum::leagueDock; }

    int32_t m_id, m_originalCitizens;
};

}  // namespace game
