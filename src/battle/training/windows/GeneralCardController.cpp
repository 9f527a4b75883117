/*
 * Works out what one general is doing at a castle and keeps the card in step with it. SetGeneral
 * has to come first: until it has set m_castle, ticks leave the card alone. A tick compares a
 * fresh GetState with m_shownState; a difference redraws the whole card through UpdateUI and the
 * subclass's ShowState, otherwise just the progress is brought up to date. A click on the finish
 * button reads the state anew and takes the path for an expedition, a cooldown or an armory
 * upgrade.
 */
#include "battle/training/windows/GeneralCardController.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/training/TrainingQueue.h"
#include "battle/training/UtilGenerals.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/expeditions/Expeditions.h"
#include "player/PlayerModel.h"
#include "progression/armory/ArmoryHelper.h"
#include "progression/research/windows/ResearchActions.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {
namespace {

// The port's slot; -1 when the general is at home.
int GetExpeditionWithGeneral(TagEnum general) {
    // The first index for which Slot returns null ends the search, so the number of slots need not
    // be known here.
    for (int slot = 0; const ExpeditionInfo* expedition = Expeditions::Slot(slot); ++slot)
        if (expedition->general == general) return slot;
    // GetState hands this value straight to Expeditions::Slot and counts on null for it.
    return -1;
}

// Returns the armory if it is upgrading this general, otherwise null.
ArmoryHelper* GetArmoryWith(TagEnum general) {
    const auto building = TagQuery::First(TagEnum::armory);
    auto* armory = building ? building->Get<ArmoryHelper>() : nullptr;
    return armory && armory->IsItemBeingResearched(general) ? armory : nullptr;
}

}  // namespace

void GeneralCardController::SetGeneral(TagEnum general, EntityController& castle) {
    m_castle = &castle;
    SetKind(general);
    Object().SetName(ToText(general));
    // OnActivate is reached only while m_castle is set, so a subclass may use the castle there
    // without a test.
    Util::SetOnClick(activateButton, engine::Callback<>(this, [this] {
                         if (m_castle) OnActivate();
                     }));
    Util::SetOnClick(finishButton, engine::Callback<>(this, [this] { OnFinish(); }));
}

// Several of these conditions can hold at once, so the order of the tests is the order of
// precedence: a general on defense shows that even if a cooldown is also running. m_castle must be
// set; the callers test it.
GeneralCardController::State GeneralCardController::GetState() const {
    const TagEnum general = GetKind();
    if (!m_castle->IsTroopUnlocked(general)) return State::Locked;
    if (Util::GetGeneralPost(general)) return State::OnDefense;
    const ExpeditionInfo* expedition = Expeditions::Slot(GetExpeditionWithGeneral(general));
    // A start time of zero or less means that the expedition is set up but hasn't left. With
    // startTime 0 the result is Boarding; a positive one lets the later tests decide.
    if ((expedition && expedition->startTime <= 0) || Expeditions::GetBoardingGeneral() == general)
        return State::Boarding;
    // A general who is active here passes this test even while being upgraded, and so can still
    // end as Active below.
    if (GetArmoryWith(general) && !Util::IsGeneralActiveAt(*m_castle, general)) return State::InArmory;
    if (expedition) return State::OnExpedition;
    if (m_castle->IsGeneralOnCooldown(general)) return State::Cooldown;
    if (TrainingQueue::Of(m_castle.Get())->CountOf(general) > 0) return State::Training;
    return Util::IsGeneralActiveAt(*m_castle, general) ? State::Active : State::Available;
}

std::string GeneralCardController::GetBusyText(State state) const {
    const TagEnum general = GetKind();
    if (state == State::Boarding) return MiscMessageMgr::GetWithLoc("train_generals_on_expedition");
    // The post is dereferenced without a test, so the state given here must come from a current
    // GetState, which returns OnDefense only when there is a post.
    if (state == State::OnDefense)
        return MiscMessageMgr::GetWithLoc("active_in", Util::GetGeneralPost(general)->GetDisplayName());
    if (state != State::Locked) return {};
    // These two have texts of their own, with ids made from the tag. The others name the level
    // that this castle has to reach.
    if (general == TagEnum::general_orvane || general == TagEnum::general_sarrik)
        return MiscMessageMgr::GetWithLoc("unlock_" + ToText(general));
    return MiscMessageMgr::GetWithLoc("global_building_level_required",
                                      UpgradeHelperConfig::GetUpgradeLevelRequirement(general),
                                      m_castle->GetDisplayName());
}

void GeneralCardController::UpdateUI() {
    if (!m_castle) return;
    // Stored before anything is drawn, because UpdateProgress goes by m_shownState and not by an
    // argument.
    const State state = m_shownState = GetState();
    lockSprite->SetActive(state == State::Locked);
    activateButton->SetActive(state == State::Available);
    // The three waits that can be ended from the card. Training gets a bar below but no finish
    // button.
    const bool canFinish = state == State::Cooldown || state == State::OnExpedition || state == State::InArmory;
    finishButton->SetActive(canFinish);
    Util::SetActive(progressBar, canFinish || state == State::Training);
    ShowState(state);
    // Forgetting the shown second makes ShowWait write its labels even if the new wait happens to
    // have as many seconds left as the old one.
    m_shownSeconds = -1;
    UpdateProgress();
}

void GeneralCardController::FixedUpdate() {
    if (m_castle) GetState() == m_shownState ? UpdateProgress() : UpdateUI();
}

// The expedition and the armory are dereferenced below without a test. That holds because both
// callers have just found m_shownState equal to the current state; don't call this with an older
// one.
void GeneralCardController::UpdateProgress() {
    const TagEnum general = GetKind();
    if (m_shownState == State::Training) {
        const TrainingQueue& queue = *TrainingQueue::Of(m_castle.Get());
        ShowProgress(queue.RemainingTimeInQueue(), queue.QueueTime());
        // Cleared because an earlier wait may have left its time here.
        progressTimeLabel->SetText("");
    } else if (m_shownState == State::Cooldown) {
        ShowWait(m_castle->GetGeneralCooldownRemainingTime(general), m_castle->GetGeneralMaxCooldown(general),
                 Util::GetGeneralBuyoutCost(general));
    } else if (m_shownState == State::OnExpedition) {
        const int slot = GetExpeditionWithGeneral(general);
        const ExpeditionInfo& expedition = *Expeditions::Slot(slot);
        ShowWait(expedition.GetTimeLeft(), expedition.duration, Expeditions::GetCrownCost(slot));
    } else if (m_shownState == State::InArmory) {
        const ArmoryHelper& armory = *GetArmoryWith(general);
        // The argument true asks for the first of two slots. GetArmoryWith has already found the
        // general in this armory, so a mismatch means the other slot.
        const bool firstSlot = armory.GetItemBeingResearched(true) == general;
        ShowWait(std::max(armory.GetResearchTimeLeft(firstSlot), 0.0), armory.GetResearchTime(firstSlot),
                 armory.GetBuyThroughCost(firstSlot));
    }
}

void GeneralCardController::ShowProgress(double secondsLeft, double totalSeconds) {
    // With 30 of 120 seconds left the bar stands at 0.75. A total of zero shows a full bar instead
    // of dividing by zero.
    progressBar->SetValue(totalSeconds > 0 ? static_cast<float>(1 - secondsLeft / totalSeconds) : 1);
}

void GeneralCardController::ShowWait(double secondsLeft, double totalSeconds, int32_t crowns) {
    // Rounded up, 12.9 and 12.3 seconds both count as 13, so the bar, the time and the price are
    // written once a second and not on each tick.
    const auto seconds = static_cast<int64_t>(std::ceil(secondsLeft));
    if (std::exchange(m_shownSeconds, seconds) == seconds) return;
    ShowProgress(secondsLeft, totalSeconds);
    progressTimeLabel->SetText(UIMarkup::GetTimeString(secondsLeft));
    finishButtonLabel->SetText(crowns > 0 ? Util::AmountWithIcon(crowns, TagEnum::GEMS)
                                          : MiscMessageMgr::GetWithLoc("action_free"));
}

// The click is recorded even if the castle is gone. The state is read again because it may have
// changed since the button was drawn; in a state without a wait to end, nothing happens.
void GeneralCardController::OnFinish() {
    RecordFinishClick();
    if (!m_castle) return;
    const State state = GetState();
    if (state == State::OnExpedition) AskToFinishExpedition();
    if (state == State::Cooldown) AskToFinishCooldown();
    if (state == State::InArmory) {
        ArmoryHelper& armory = *GetArmoryWith(GetKind());
        ResearchActions::BuyThrough(armory, armory.GetItemBeingResearched(true) == GetKind());
    }
}

void GeneralCardController::AskToFinishExpedition() {
    if (Expeditions::IsBusy()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    const int slot = GetExpeditionWithGeneral(GetKind());
    const ExpeditionInfo& expedition = *Expeditions::Slot(slot);
    // A finished expedition has nothing left to buy, so the click claims it at once, before any
    // price is looked at.
    if (expedition.IsClaimable()) return Expeditions::Claim(slot);
    if (expedition.generalRewards.empty())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("expedition_instant_wait_with_general"));
    const int32_t price = Expeditions::GetCrownCost(slot);
    if (Main::pm()->GetTotalStat(TagEnum::GEMS) < price) return WinMgr::NotEnoughCrowns();
    // The answer comes later, so it keeps the general and looks the slot up again; an index kept
    // from now might belong to another expedition by then.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("expedition_finish_now_title"),
                           MiscMessageMgr::GetWithLoc("expedition_finish_now_body", price, UIMarkup::gemsIcon),
                           static_cast<float>(expedition.GetTimeLeft() - 1),
                           [general = GetKind()] { Expeditions::FinishNow({GetExpeditionWithGeneral(general)}); });
}

void GeneralCardController::AskToFinishCooldown() {
    // Captures the general by value, not the card, since it may run after the popup has been open
    // for a while. A false result is taken to mean too few crowns.
    const auto finish = [general = GetKind()] {
        if (!Util::FinishCooldown(general)) WinMgr::NotEnoughCrowns();
    };
    const int32_t price = Util::GetGeneralBuyoutCost(GetKind());
    // Below 1 there is nothing to confirm, so the cooldown ends without a question.
    if (price < 1) return finish();
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("general_finish_cooldown_title"),
        MiscMessageMgr::GetWithLoc("general_finish_cooldown_body", TroopConfig::GetDisplayName(GetKind()), price,
                                   UIMarkup::gemsIcon),
        finish);
}

}  // namespace game
