/*
 * Runs a window in which units are bought into a building's training queue, sold out of it or
 * finished at once. A change of building lays out the cards, and Refresh redraws them with the
 * queue, the capacity and the hint. Each fixed tick compares the queue with the copy kept from the
 * last drawing and refreshes on a difference, so changes made elsewhere appear too; otherwise it
 * updates just the times. Subclasses decide the texts, when housing is full and how trades are
 * recorded.
 */
#include "battle/training/windows/QueueWinController.h"

#include "app/Main.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

const engine::TemplateComponent<QueueSlotController> s_queueSlot("QueueSlotController");

// Oil or gold when some kind costs that, otherwise food.
TagEnum MainResourceOf(const TrainingQueue& queue) {
    for (const TagEnum kind : queue.GetKinds()) {
        const TagEnum resource = queue.PriceOf(kind).ResourceType;
        // If the building has kinds for oil and kinds for gold, the first in the order of GetKinds
        // decides.
        if (resource == TagEnum::OIL || resource == TagEnum::GOLD) return resource;
    }
    return TagEnum::FOOD;
}

}  // namespace

void QueueSlotController::Set(const TrainingQueue::Entry& entry, QueueWinController& window) {
    amountLabel->SetText("x" + std::to_string(entry.count));
    Extensions::SetUISpriteNameUsingXmlId(itemSprite, window.GetQueue()->PictureOf(entry.kind));
    // Slots are reused as the queue moves, so the button is set up again only for a new kind. When
    // just the count falls, say from x5 to x4, a hold goes on undisturbed.
    if (std::exchange(m_kind, entry.kind) == entry.kind) return;
    Object().SetName("queued_" + ToText(entry.kind));
    removeButton->Release();  // a hold must not go on to the kind that moves up
    // Reads m_kind when it runs, so it sells the kind that the slot shows at that moment.
    removeButton->SetAction([this, &window] { window.Sell(m_kind); });
}

void QueueWinController::Init() {
    finishButton->SetOnClick(engine::Callback<>(this, [this] { FinishNow(); }));
}

void QueueWinController::OnDisable() {
    TrainingWinController::OnDisable();
    // Changes to the queue that are still unsaved are written when the window goes. The queue can
    // be null here, for instance if no building is left.
    if (TrainingQueue* queue = GetQueue()) queue->ForcePersistIfDirty();
}

void QueueWinController::OnBuildingChanged() {
    const TrainingQueue* queue = GetQueue();
    if (!queue) return;
    const std::vector<TagEnum>& kinds = queue->GetKinds();
    const auto cards = ResizeSlotList<TrainSlotController>(*cardGrid, *cardSlot, kinds.size());
    for (size_t i = 0; i < kinds.size(); ++i) cards[i]->Init(kinds[i], *this);
    cardWin->ResetPosition();
    ShowCounter(MainResourceOf(*queue));
}

void QueueWinController::Refresh() {
    const TrainingQueue* queue = GetQueue();
    if (!queue) return;
    for (const engine::SceneObject* card : cardGrid->Children())
        if (card->IsActiveSelf()) card->GetComponent<TrainSlotController>()->UpdateUI();

    // This copy is what UpdateQueueWin compares with. Without it the window would refresh on each
    // tick.
    m_shownEntries = queue->GetEntries();
    const auto slots = ResizeSlotList<QueueSlotController>(*queueGrid, *queueSlot, m_shownEntries.size());
    for (size_t i = 0; i < slots.size(); ++i) slots[i]->Set(m_shownEntries[i], *this);
    queueWin->SetActive(!slots.empty());
    emptyQueueLabel->SetActive(slots.empty());
    // A purchase or sale can change the price and the total time within the same second, so the
    // labels must be written again even if the seconds are equal.
    m_shownSeconds.reset();
    ShowQueueTimes(*queue);

    const TrainingQueue::Housing housing = queue->GetHousing();
    ShowCapacity(GetTexts(housing).capacity, NumericFormatter::ToDelimitedString(housing.Used()),
                 NumericFormatter::ToDelimitedString(housing.capacity));
    UpdateMessageWin(housing);
}

void QueueWinController::UpdateQueueWin() {
    const TrainingQueue* queue = GetQueue();
    if (!queue) return;
    if (queue->GetEntries() != m_shownEntries)
        Refresh();
    else
        ShowQueueTimes(*queue);
}

void QueueWinController::ShowQueueTimes(const TrainingQueue& queue) {
    if (queue.GetEntries().empty()) return;
    const double left = std::max(queue.RemainingTimeInQueue(), 0.0), total = queue.QueueTime();
    progressBar->SetValue(total > 0 ? static_cast<float>(1 - left / total) : 1);
    // Since left is never below zero, -1 is free to mark a stopped queue. Times round down, so
    // 59.8 seconds show as 59 and the labels below change once a second.
    const int64_t seconds = queue.IsStopped() ? -1 : engine::RoundTowardZero<int64_t>(left);
    if (std::exchange(m_shownSeconds, seconds) == seconds) return;
    progressTimeLabel->SetText(
        seconds < 0 ? Extensions::Colorized(MiscMessageMgr::GetWithLoc("train_stopped"), UIMarkup::errorColor)
                    : UIMarkup::GetTimeString(static_cast<double>(seconds)));
    totalTimeLabel->SetText(UIMarkup::GetTimeString(queue.GetRemainingTimeInQueuesTilCapacity()));
    finishButtonLabel->SetText(std::to_string(queue.GetBuyThroughCost()) +
                               UIMarkup::GetResourceTextIcon(TagEnum::GEMS));
    Util::EnableAquaButton(finishButton, queue.DoesQueueFit());
}

void QueueWinController::UpdateMessageWin(const TrainingQueue::Housing& housing) {
    const Texts texts = GetTexts(housing);
    const bool isFull = IsFull(housing);
    messageTitle->SetText(MiscMessageMgr::GetWithLoc(isFull ? texts.fullTitle : "global_hint"));
    messageBody->SetText(MiscMessageMgr::GetWithLoc(isFull ? texts.full : texts.hint, GetBuilding()->GetDisplayName()));
    messageSprite->SetSpriteName(isFull ? "round_warning" : "round_help");
}

// Needs a building with a queue, as GetQueue isn't tested here. The price is recorded before the
// purchase, and the refresh shows the result without waiting for the next tick.
void QueueWinController::Buy(TagEnum kind) {
    TrainingQueue& queue = *GetQueue();
    RecordPurchase(kind, queue.PriceOf(kind));
    queue.Buy(kind);
    Refresh();
}

void QueueWinController::Sell(TagEnum kind) {
    TrainingQueue* queue = GetQueue();
    // A held button can fire again after the last unit of the kind has left the queue; then there
    // is nothing to refund.
    if (!queue || queue->CountOf(kind) < 1) return;
    RecordSale(kind, queue->RefundOf(kind));
    queue->Sell(kind);
    Refresh();
}

void QueueWinController::FinishNow() {
    DBG::AddEventHistory("train_troops_finish");
    const TrainingQueue* queue = GetQueue();
    if (!queue || queue->GetEntries().empty()) return;
    const bool hasCrowns = Main::pm()->GetTotalStat(TagEnum::GEMS) >= queue->GetBuyThroughCost();
    // Lack of room is reported only to a player who has the crowns. One with too few goes on to
    // the call below even if the queue doesn't fit.
    if (hasCrowns && !queue->DoesQueueFit())
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc(GetTexts(queue->GetHousing()).queueDoesNotFit));
    else
        WinMgr::BuyThroughOrAskForCrowns(*GetBuilding());
}

}  // namespace game
