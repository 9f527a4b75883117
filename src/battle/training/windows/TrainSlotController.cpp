/*
 * Runs one card of a training window: it shows whether a unit can be made and what it costs, and
 * turns a tap into a purchase, a message or an offer of the missing resource. The slot asks its
 * window for the queue each time it needs it. Init ties the slot to a kind and a window, UpdateUI
 * draws the current state and remembers it, and FixedUpdate redraws only when the state differs
 * from the remembered one.
 */
#include "app/Main.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/training/windows/QueueWinController.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

const engine::TemplateComponent<TrainSlotController> s_trainSlot("TrainSlotController");

}  // namespace

void TrainSlotController::Init(TagEnum kind, QueueWinController& window) {
    m_window = &window;
    SetKind(kind);
    Object().SetName(ToText(kind) + "_slot");
    buyButton->Object().SetName(ToText(kind));
    buyButton->SetAction([this] { TryToBuy(); });
    // Clears the tap count and the offer flag, so that nothing from an earlier use of the slot
    // carries over to the new kind.
    m_resourcePurchaser.ResetNumTaps();
    m_hasOfferedResource = false;
}

TrainingQueue* TrainSlotController::Queue() const {
    return m_window ? m_window->GetQueue() : nullptr;
}

// Dereferences the queue, so the callers check for a null queue first. A price that is met exactly
// counts as affordable: 200 in stock pays for 200, while 199 does not.
TrainSlotController::State TrainSlotController::GetState() const {
    const Cost<TagEnum> price = Queue()->PriceOf(GetKind());
    return {Queue()->IsAvailable(GetKind()), Main::pm()->GetTotalStat(price.ResourceType) >= price.Amount};
}

void TrainSlotController::UpdateUI() {
    const TrainingQueue* queue = Queue();
    if (!queue) return;
    m_shown = GetState();
    ShowUnit(m_shown.isAvailable);
    ShowRequirement(m_shown.isAvailable ? std::string() : m_window->GetRequirementText(GetKind()));
    lockSprite->SetActive(!m_shown.isAvailable);
    Util::SetActive(buyButton, m_shown.isAvailable);
    costLabel->SetText(GetPriceText(queue->PriceOf(GetKind())));
    housingLabel->SetText(std::to_string(queue->HousingOf(GetKind())));
}

void TrainSlotController::FixedUpdate() {
    if (!Queue() || GetState() == m_shown) return;
    UpdateUI();
    // The exchange is reached only once the player can pay, so the flag survives redraws while the
    // resource is still short. It is then cleared even if the purchase window is no longer open.
    if (m_shown.canAfford && std::exchange(m_hasOfferedResource, false) &&
        WinMgr::IsActive(WindowId::resourcePurchaseWin))
        WinMgr::HidePurchaseResources();
}

void TrainSlotController::TryToBuy() {
    const TrainingQueue* queue = Queue();
    if (!queue || !Object().IsActive()) return;
    const State state = GetState();
    // The first check that fails picks the answer, so a locked kind that also has no room gets the
    // message about room.
    if (!queue->HasRoomToQueue(GetKind()))
        GlobalMessage::Add(Extensions::Colorized(m_window->GetNoRoomText(GetKind()), UIMarkup::errorColor));
    else if (!state.isAvailable)
        GlobalMessage::Add(m_window->GetRequirementText(GetKind()));
    else if (!state.canAfford)
        OfferMissingResource(queue->PriceOf(GetKind()));
    else
        m_window->Buy(GetKind());
}

void TrainSlotController::OfferMissingResource(Cost<TagEnum> price) {
    const PlayerModel& player = *Main::pm();
    buyButton->Release();
    // No offer is made when an event troop costs more oil than the player can hold, such as a
    // price of 500 with a maximum of 400.
    if (Util::IsEventTroop(GetKind()) && price.ResourceType == TagEnum::OIL &&
        player.GetMaxResourceQuantity(TagEnum::OIL) < price.Amount)
        return Util::ShowCantHoldResourceMessage(price.ResourceType);
    m_hasOfferedResource = true;
    // A troop is queued as soon as its resources are bought; a tactic takes another tap.
    const auto buyAgain = [self = engine::Ref(this), kind = GetKind()] {
        // The slot may be gone or show another kind by the time this runs. TryToBuy then repeats
        // its checks.
        if (self && self->GetKind() == kind && !Util::IsSpell(kind)) self->TryToBuy();
    };
    // Only the shortage is offered: with a price of 500 and 320 in stock, that is 180.
    m_resourcePurchaser.ShowPopup(price.Amount - player.GetTotalStat(price.ResourceType), price.ResourceType,
                                  m_window->GetPurchaseCategory(), ToText(GetKind()), m_window->GetLevelOf(GetKind()),
                                  buyAgain, {});
}

}  // namespace game
