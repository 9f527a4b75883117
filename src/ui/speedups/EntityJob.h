/*
 * Declares the job of an entity as a target for speed-ups. Callers work with it through
 * SpeedableTarget, and it holds nothing but a reference to the entity.
 */
#pragma once

#include "engine/Ref.h"
#include "ui/speedups/SpeedableTarget.h"

namespace game {

class EntityController;

// The running job of an entity: a building's upgrade, a wonder's construction, the clearing of land.
class EntityJob final : public SpeedableTarget {
  public:
    explicit EntityJob(EntityController& entity);
    // Adds to the list and leaves what is already in it.
    static void ListRunning(List& jobs);

    std::string GetDescription() const override;
    void ShowIcon(JobIcon& icon) const override;
    int32_t GetCitizenCost() const override;
    int32_t GetCitizenCostOriginal() const override;
    double GetTotalTime() const override;
    bool IsConsumableValid(const ConsumableConfig& item) const override;
    bool IsSpeedUpInFlight() const override;
    void ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) override;
    void DoBuyThrough() override;
    SpeedupType GetSpeedupType() const override;
    std::string GetRequestTargetId() const override;
    std::string GetRequestTargetType() const override;
    TagEnum GetAssistResource() const override;

  private:
    // Private here, so they are reached through the base class.
    double ReadTimeLeft() const override;
    bool HasFreeMinutes() const override;

    // Can be empty, so each method tests it before use.
    engine::Ref<EntityController> m_ec;
};

}  // namespace game
