#include "battle/training/windows/GeneralCardController.h"

#include <cmath>

#include "battle/army/TroopConfig.h"
#include "battle/training/TrainingQueue.h"
#include "battle/training/UtilGenerals.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Pending.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {

void GeneralCardController::SetGeneral(TagEnum general, EntityController& castle) {
    m_castle = &castle;
    SetKind(general);
    Object().SetName(ToText(general));
    Util::SetOnClick(activateButton, engine::Callback<>(this, [this] {
                         if (m_castle) OnActivate();
                     }));
    Util::SetOnClick(finishButton, engine::Callback<>(this, [this] {
                         RecordFinishClick();
                         AskToFinishCooldown();
                     }));
}

GeneralCardController::State GeneralCardController::GetState() const {
    const TagEnum general = GetKind();
    if (!m_castle->IsTroopUnlocked(general)) return State::Locked;
    if (Util::GetGeneralPost(general)) return State::OnDefense;
    PENDING("research and expeditions: a general who is in the armory or away waits too, and crowns end that wait");
    if (m_castle->IsGeneralOnExpedition(general)) return State::OnExpedition;
    if (m_castle->IsGeneralOnCooldown(general)) return State::Cooldown;
    if (TrainingQueue::Of(m_castle.Get())->CountOf(general) > 0) return State::Training;
    return Util::IsGeneralActiveAt(*m_castle, general) ? State::Active : State::Available;
}

std::string GeneralCardController::GetBusyText(State state) const {
    const TagEnum general = GetKind();
    if (state == State::OnExpedition) return MiscMessageMgr::GetWithLoc("train_generals_on_expedition");
    if (state == State::OnDefense)
        return MiscMessageMgr::GetWithLoc("active_in", Util::GetGeneralPost(general)->GetDisplayName());
    if (state != State::Locked) return {};
    if (general == TagEnum::general_orvane || general == TagEnum::general_sarrik)
        return MiscMessageMgr::GetWithLoc("unlock_" + ToText(general));
    return MiscMessageMgr::GetWithLoc("global_building_level_required",
                                      UpgradeHelperConfig::GetUpgradeLevelRequirement(general),
                                      m_castle->GetDisplayName());
}

void GeneralCardController::UpdateUI() {
    if (!m_castle) return;
    const State state = m_shownState = GetState();
    lockSprite->SetActive(state == State::Locked);
    activateButton->SetActive(state == State::Available);
    finishButton->SetActive(state == State::Cooldown);
    Util::SetActive(progressBar, state == State::Cooldown || state == State::Training);
    ShowState(state);
    m_shownSeconds = -1;
    UpdateProgress();
}

void GeneralCardController::FixedUpdate() {
    if (m_castle) GetState() == m_shownState ? UpdateProgress() : UpdateUI();
}

void GeneralCardController::UpdateProgress() {
    const auto showBar = [this](double left, double total) {
        progressBar->SetValue(total > 0 ? static_cast<float>(1 - left / total) : 1);
    };
    if (m_shownState == State::Training) {
        const TrainingQueue& queue = *TrainingQueue::Of(m_castle.Get());
        showBar(queue.RemainingTimeInQueue(), queue.QueueTime());
        progressTimeLabel->SetText("");
    } else if (m_shownState == State::Cooldown) {
        const double left = m_castle->GetGeneralCooldownRemainingTime(GetKind());
        if (std::exchange(m_shownSeconds, std::llround(left)) == std::llround(left)) return;
        showBar(left, m_castle->GetGeneralMaxCooldown(GetKind()));
        progressTimeLabel->SetText(UIMarkup::GetTimeString(left));
        const int32_t price = Util::GetGeneralBuyoutCost(GetKind());
        finishButtonLabel->SetText(price > 0 ? Util::AmountWithIcon(price, TagEnum::GEMS)
                                             : MiscMessageMgr::GetWithLoc("action_free"));
    }
}

void GeneralCardController::AskToFinishCooldown() {
    const auto finish = [general = GetKind()] {
        if (!Util::FinishCooldown(general)) WinMgr::NotEnoughCrowns();
    };
    const int32_t price = Util::GetGeneralBuyoutCost(GetKind());
    if (price < 1) return finish();
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("general_finish_cooldown_title"),
        MiscMessageMgr::GetWithLoc("general_finish_cooldown_body", TroopConfig::GetDisplayName(GetKind()), price,
                                   UIMarkup::gemsIcon),
        finish);
}

}  // namespace game
