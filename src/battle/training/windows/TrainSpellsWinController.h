/*
 * Declares the queue window for tactics, which fills in the hooks of QueueWinController with its
 * own texts, levels, fullness rule and analytics.
 */
#pragma once

#include "battle/training/windows/QueueWinController.h"

namespace game {

// Makes tactics in the war academy.
class TrainSpellsWinController : public QueueWinController {
  public:
    Text totalTimeTitleLabel{this, "totalTimeTitleLabel"}, finishTrainingLabel{this, "finishTrainingLabel"};
    Text queueFillLabel{this, "queueFillLabel"};

    std::string GetRequirementText(TagEnum kind) const override;
    std::string GetNoRoomText(TagEnum kind) const override;
    const char* GetPurchaseCategory() const override { return "spells"; }
    int32_t GetLevelOf(TagEnum kind) const override;

  private:
    void Refresh() override;
    Texts GetTexts(const TrainingQueue::Housing& housing) const override;
    // Counts only what is housed, not what is queued: with 4 housed, 2 queued and a capacity of 5,
    // the window is not yet full.
    bool IsFull(const TrainingQueue::Housing& housing) const override { return housing.housed >= housing.capacity; }
    void RecordPurchase(TagEnum kind, Cost<TagEnum> price) override;
    void RecordSale(TagEnum kind, Cost<TagEnum> price) override;
};

}  // namespace game
