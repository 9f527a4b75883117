#pragma once

#include <optional>
#include <string>
#include <vector>

#include "battle/training/TrainingQueue.h"
#include "battle/training/windows/RepeatingButton.h"
#include "battle/training/windows/TrainingWinController.h"
#include "battle/training/windows/UnitCardController.h"
#include "world/market/windows/ResourcePurchaser.h"

namespace game {

class QueueWinController;

// The card of one kind that a building offers. Its buy button bears the kind's name, by which guided sequences find it.
class TrainSlotController : public UnitCardController {
  public:
    engine::Bound<RepeatingButton> buyButton{this, "buyButton"};
    Text costLabel{this, "costLabel"}, housingLabel{this, "housingLabel"};

    void Init(TagEnum kind, QueueWinController& window);
    void UpdateUI();
    void FixedUpdate() override;
    void TryToBuy();

  private:
    struct State {
        bool isAvailable = false, canAfford = false;
        bool operator==(const State&) const = default;
    };
    TrainingQueue* Queue() const;
    State GetState() const;
    void OfferMissingResource(Cost<TagEnum> price);

    engine::Ref<QueueWinController> m_window;
    ResourcePurchaser m_resourcePurchaser;
    State m_shown;
    bool m_hasOfferedResource = false;  // this card opened the window that sells resources
};

// One entry of the queue, with the button that takes one out.
class QueueSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Image> itemSprite{this, "itemSprite"};
    engine::Bound<engine::Label> amountLabel{this, "amountLabel"};
    engine::Bound<RepeatingButton> removeButton{this, "removeButton"};

    void Set(const TrainingQueue::Entry& entry, QueueWinController& window);

  private:
    TagEnum m_kind{};
};

// Base of the windows that train troops and tactics: the cards, the queue with its finish button, and a hint.
// The subclasses supply the texts and the analytics.
class QueueWinController : public TrainingWinController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    engine::Bound<engine::ScrollView> cardWin{this, "cardWin"};
    Part cardGrid{this, "cardGrid"}, cardSlot{this, "cardSlot"};
    Part queueWin{this, "queueWin"}, queueGrid{this, "queueGrid"}, queueSlot{this, "queueSlot"};
    Part emptyQueueLabel{this, "emptyQueueLabel"};
    engine::Bound<engine::Button> finishButton{this, "finishButton"};
    engine::Bound<engine::ProgressBar> progressBar{this, "progressBar"};
    Text finishButtonLabel{this, "finishButtonLabel"}, progressTimeLabel{this, "progressTimeLabel"};
    Text totalTimeLabel{this, "totalTimeLabel"}, messageTitle{this, "messageTitle"}, messageBody{this, "messageBody"};
    engine::Bound<engine::Image> messageSprite{this, "messageSprite"};

    void Init() override;
    void FixedUpdate() override { UpdateQueueWin(); }
    void OnDisable() override;

    TrainingQueue* GetQueue() const { return TrainingQueue::Of(GetBuilding()); }
    void Buy(TagEnum kind);  // the card has checked it
    void Sell(TagEnum kind);
    void SetScrollLock(bool locked) { cardWin->SetLocked(locked); }

    // --- what the cards say
    virtual std::string GetRequirementText(TagEnum kind) const = 0;
    virtual std::string GetNoRoomText(TagEnum kind) const = 0;
    virtual const char* GetPurchaseCategory() const = 0;
    virtual int32_t GetLevelOf(TagEnum kind) const = 0;

  protected:
    struct Texts {
        const char *capacity, *hint, *fullTitle, *full, *queueDoesNotFit;  // ids
    };
    virtual Texts GetTexts(const TrainingQueue::Housing& housing) const = 0;
    virtual bool IsFull(const TrainingQueue::Housing& housing) const = 0;
    // Both run before the resources move.
    virtual void RecordPurchase(TagEnum kind, Cost<TagEnum> price) = 0;
    virtual void RecordSale(TagEnum kind, Cost<TagEnum> price) = 0;

    void OnBuildingChanged() override;
    void Refresh() override;

  private:
    void UpdateQueueWin();
    void ShowQueueTimes(const TrainingQueue& queue);
    void UpdateMessageWin(const TrainingQueue::Housing& housing);
    void FinishNow();

    std::vector<TrainingQueue::Entry> m_shownEntries;
    std::optional<int64_t> m_shownSeconds;
};

}  // namespace game
