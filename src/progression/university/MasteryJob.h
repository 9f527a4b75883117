#pragma once

#include <cstdint>
#include <string>

#include "ui/speedups/SpeedableTarget.h"

namespace game {

struct MasterySkillConfig;

// A research of the university, as the speed-up window knows it.
class MasteryJob final : public SpeedableTarget {
  public:
    explicit MasteryJob(const MasterySkillConfig& skill);
    static void ListRunning(List& jobs);
    // For a research that still takes time. A banner says so when items for it are under way already.
    static void OpenSpeedUpWindow(const MasterySkillConfig& skill, const Action& onChange);

    std::string GetDescription() const override;
    int32_t GetCitizenCost() const override;
    int32_t GetCitizenCostOriginal() const override;
    double GetTotalTime() const override;
    bool IsSpeedUpInFlight() const override;
    void ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) override;
    void DoBuyThrough() override;
    SpeedupType GetSpeedupType() const override { return SpeedupType::UNIVERSITY; }
    std::string GetRequestTargetId() const override { return std::to_string(m_id); }
    TagEnum GetAssistResource() const override;

  protected:
    double ReadTimeLeft() const override;
    bool HasFreeMinutes() const override { return false; }
    TagEnum GetItemTag() const override { return TagEnum::university; }

  private:
    int32_t m_id;
};

}  // namespace game
