/*
 * Shows the castle's generals as cards, with a side panel for those already active, and starts the
 * training of a general when a card is tapped. OnBuildingChanged makes one card for each general
 * the castle offers, and Refresh afterwards updates these same cards together with the panel, the
 * capacity and the resource counter. A tap goes through AttemptTrain, which checks the state
 * afresh before anything is bought. Deactivation concerns the castle's generals as a whole and
 * waits for a confirmation.
 */
#include "battle/training/windows/TrainGeneralWinController.h"

#include "battle/army/TroopConfig.h"
#include "battle/training/UtilGenerals.h"
#include "battle/training/UtilTraining.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

const engine::TemplateComponent<TrainGeneralSlotController> s_trainGeneralSlot("TrainGeneralSlotController");
const engine::TemplateComponent<ActiveGeneralSlotController> s_activeGeneralSlot("ActiveGeneralSlotController");

}  // namespace

// --- the cards

void TrainGeneralSlotController::ShowState(State state) {
    const std::string busyText = GetBusyText(state);
    // Expedition and armory are tested by name because the unit must stay hidden in these states
    // even when GetBusyText has nothing to say.
    ShowUnit(busyText.empty() && state != State::OnExpedition && state != State::InArmory);
    ShowRequirement(busyText);
    activeLabel->SetActive(state == State::Active);
    const Cost<TagEnum> price = Util::GetGeneralTrainCost(*m_castle, GetKind());
    // A price of zero or less isn't printed as a number; the button then carries the text for
    // activating.
    costLabel->SetText(price.Amount > 0 ? GetPriceText(price) : MiscMessageMgr::GetWithLoc("action_activate"));
}

void TrainGeneralSlotController::RecordFinishClick() const {
    DBG::AddEventHistory("train_general_win_finish");
}

void TrainGeneralSlotController::OnActivate() {
    DBG::AddEventHistory("train_general_win_train");
    AttemptTrain();
}

// The order of the checks decides what the player sees: an active general and an occupied queue
// each get their own message, while another unsuitable state just redraws the card. Payment is
// looked at last, so the popup for missing resources can't appear for a general who couldn't be
// trained anyway.
void TrainGeneralSlotController::AttemptTrain() {
    const TagEnum general = GetKind();
    const State state = GetState();
    if (state == State::Active)
        return GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("train_already_active", TroopConfig::GetDisplayName(general)));
    if (m_castle->IsGeneralQueued()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("train_already_progress"));
    if (state != State::Available) return UpdateUI();
    const auto [resource, price] = Util::GetGeneralTrainCost(*m_castle, general);
    // With a price of 500 and a stock of 320, missing is 180 and the popup opens for that amount;
    // nothing is trained on this path. A stock of 500 or more gives zero or less and falls through
    // to the purchase. A free general skips the stock lookup.
    if (const int32_t missing = price > 0 ? price - m_castle->pm->GetTotalStat(resource) : 0; missing > 0)
        return WinMgr::ShowResourceBuyPopup(missing, resource, WinMgr::OnArmyChanged,
                                            {"troops", ToText(general), TroopConfig::GetUpgradeLevel(general)});
    Util::BuyGeneral(*m_castle, general);
    UpdateUI();
}

void ActiveGeneralSlotController::Set(TagEnum general) {
    Extensions::SetUISpriteNameUsingXmlId(activeGeneralSprite, UnitCardController::GetPicture(general));
    generalNameLabel->SetText(TroopConfig::GetDisplayName(general));
    generalLevelLabel->SetText("(" + MiscMessageMgr::GetWithLoc("action_sub_level") + " " +
                               std::to_string(TroopConfig::GetUpgradeLevel(general)) + ")");
}

// --- the window

void TrainGeneralWinController::Init() {
    Util::SetOnClick(deactivateButton, engine::Callback<>(this, [this] { AskToDeactivateGenerals(); }));
}

// The cards are made here and not in Refresh, so m_slotControllers matches the current castle only
// once this has run.
void TrainGeneralWinController::OnBuildingChanged() {
    const std::vector<TagEnum> generals = GetBuilding()->GetTroopTypes();
    m_slotControllers = ResizeSlotList<TrainGeneralSlotController>(*generalGrid, *generalSlot, generals.size());
    for (size_t i = 0; i < generals.size(); ++i) m_slotControllers[i]->Init(generals[i], *GetBuilding());
    dragWin->ResetPosition();
}

void TrainGeneralWinController::Refresh() {
    const EntityController& castle = *GetBuilding();
    const std::vector<TagEnum> active = castle.GetActiveGenerals();
    const auto places =
        ResizeSlotList<ActiveGeneralSlotController>(*activeGeneralGrid, *activeGeneralSlot, active.size());
    for (size_t i = 0; i < active.size(); ++i) places[i]->Set(active[i]);
    sideWin->SetActive(!active.empty());
    noGeneralLabel->SetActive(active.empty());

    const int32_t capacity = castle.pm->GetTotalMaxStat(TagEnum::GENERALS);
    ShowCapacity("generals_capacity", std::to_string(active.size()), std::to_string(capacity));
    // A capacity of 3 or more takes the first text, exactly 2 the second, and 0 or 1 the last.
    bodyLabel->SetText(MiscMessageMgr::GetWithLoc(capacity > 2    ? "train_generals_body_3"
                                                  : capacity == 2 ? "train_generals_body_2"
                                                                  : "train_generals_body"));
    // The emptiness test also guards front() below. The first card's cost type decides the counter
    // for the whole window; with a capacity under 2, NULL_TAG is passed in its place.
    const bool hasPrices = capacity >= 2 && !m_slotControllers.empty();
    ShowCounter(hasPrices ? Util::GetTroopCostType(m_slotControllers.front()->GetKind()) : TagEnum::NULL_TAG);
    for (TrainGeneralSlotController* slot : m_slotControllers) slot->UpdateUI();
}

void TrainGeneralWinController::AskToDeactivateGenerals() {
    DBG::AddEventHistory("train_general_win_deactivate_general");
    // Holds its own reference to the castle from the moment of the tap. The answer may come much
    // later, when the window shows another building or the castle is gone; the first doesn't
    // change the target, and the second makes the callback do nothing.
    const auto deactivate = [castle = engine::Ref(GetBuilding())] {
        if (castle) Util::DeactivateGenerals(*castle);
    };
    WinMgr::ShowOkCancelPopup(MiscMessageMgr::GetWithLoc("message_deactivate_title"),
                              MiscMessageMgr::GetWithLoc("message_deactivate_general_confirmation"), deactivate, {});
}

REGISTER_WINDOW(TrainGeneralWinController);

}  // namespace game
