#pragma once

#include "battle/training/windows/QueueWinController.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

// Units of one kind that were bought or sold while the training window was open.
struct TroopEventData {
    TagEnum resourceKey{};
    int32_t costAmount = 0, quantity = 0;
    int32_t walletSize = 0, cap = 0;  // before the first of them
};

// Trains troops in a barracks, a factory or an airstrip. Analytics gets one event per kind when the window closes.
class TrainTroopsWinController : public QueueWinController {
  public:
    void OnDisable() override;

    std::string GetRequirementText(TagEnum kind) const override;
    std::string GetNoRoomText(TagEnum kind) const override;
    const char* GetPurchaseCategory() const override { return "troops"; }
    int32_t GetLevelOf(TagEnum kind) const override;

  private:
    using Tallies = SmallerDictionary<TagEnum, TroopEventData>;

    Texts GetTexts(const TrainingQueue::Housing& housing) const override;
    bool IsFull(const TrainingQueue::Housing& housing) const override { return housing.Used() >= housing.capacity; }
    void RecordPurchase(TagEnum kind, Cost<TagEnum> price) override;
    void RecordSale(TagEnum kind, Cost<TagEnum> price) override;
    static void Tally(Tallies& tallies, TagEnum kind, Cost<TagEnum> price, int32_t quantity);
    static void Send(Tallies& tallies, int32_t sign);

    Tallies m_buyEvents, m_sellEvents;
};

}  // namespace game
