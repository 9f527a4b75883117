/*
 * Turns the state of a wonder into what the player sees: its look on the map, the progress bars,
 * the icons for its actions and the rows of information about it. Looks and icons go by the state
 * machine's nextState, so they fit the state being entered. Icon actions and popups run later than
 * they are built, so they hold a reference to the entity and look the helper up when they run.
 * Prices and refunds in open questions are worked out anew instead of being kept from the start.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "config/settings/StoreSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "progression/wonders/PowerCooldown.h"
#include "progression/wonders/UtilWonders.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "progression/wonders/windows/WinMgrWonders.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/UtilUpgradeCosts.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// How a wonder looks while it is raised, its bars, and what the player can do with it.
namespace game {
namespace {

// How much of a wonder stands when so much of it is paid.
const char* LookOfShare(float share) {
    // The limits lie just under one and two thirds, so exact thirds pass them: 1 of 3 gives 0.333
    // and stage_2, 2 of 3 gives 0.667 and stage_3. With 1 of 4 it is still stage_1.
    return share > 0.66f ? "stage_3" : share > 0.33f ? "stage_2" : "stage_1";
}

}  // namespace

void WonderHelper::UpdateDisplay(bool) {
    if (!ec.display) return;
    const int32_t state = m_stateMachine.nextState;
    const bool isReplacing = state == STATE_REPLACING2, isAtHome = Main::IsAtPeacefulHome();
    const bool isSite =
        isReplacing || state == STATE_CONSTRUCTION2 || state == STATE_WORKING2 || state == STATE_TAP_TO_FINISH2;
    const char* above = isSite ? "construction" : isAtHome && IsWonderBonusActive() ? "boost" : "built";
    // A display that lacks this part must drop the one it has, or an old one such as the
    // construction would stay up.
    if (ec.display->HasSecondaryState(above))
        ec.display->ChangeSecondaryState(above);
    else
        ec.display->RemoveCurrentState("secondary");

    const char* look = "default";
    if (isSite) {
        const float share = static_cast<float>(NumStagesComplete()) / static_cast<float>(NumStages());
        // A wonder being replaced shows stage_3 whatever its share; otherwise 2 of 4 stages give
        // 0.5 and stage_2.
        look = isReplacing ? "stage_3" : LookOfShare(share);
    } else if (!isAtHome) {
        // Away from a peaceful home a finished wonder keeps the main look it has; just the
        // secondary state was changed above.
        return;
    } else if (ec.HasTag(TagEnum::wonder_terra_cotta_army) && ec.pm &&
               ec.pm->GetSpellCount(TagEnum::wonder_summon_terracottaarmy) > 0) {
        look = "activated";
        ec.AddTerraCottaArmy();  // unless it stands there already
    }
    if (ec.display->HasState(look)) ec.display->changeState(look, {.forceRebuild = true});
}

// --- bars

void WonderHelper::ShowJobBar(const char* icon) const {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay) return;
    overlay->SetProgressBarActive(true);
    overlay->SetProgressBarWorkers(ec);
    overlay->SetProgressBarIcon(icon, "isSpriteSmall");
}

void WonderHelper::ShowStageBar(const char* icon) const {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay) return;
    overlay->SetProgressBarActive(true, TagEnum::progress_bar_wonder);
    overlay->SetProgressBarIcon(icon, "isSpriteSmall");
}

// Switches off both bars, the default one of ShowJobBar and the tagged one of ShowStageBar, so the
// caller need not know which is up.
void WonderHelper::HideJobBars() const {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay) return;
    overlay->SetProgressBarActive(false);
    overlay->SetProgressBarActive(false, TagEnum::progress_bar_wonder);
}

// The bar has two meanings: in settled construction it shows the resources paid so far, otherwise
// the time of the running job.
void WonderHelper::UpdateProgressBar() const {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay) return;
    // Both states must agree, so a change into or out of construction is not treated as
    // construction here.
    if (m_stateMachine.currentState == STATE_CONSTRUCTION2 && m_stateMachine.nextState == STATE_CONSTRUCTION2) {
        if (!overlay->progressBar()) return;
        // At least 1, as it is a divisor. The slider stops at full but the text does not: with
        // 1500 paid of 1200 the slider is at 1 and the text still says 1500.
        const int32_t cost = std::max(GetConstructionCost(), 1);
        overlay->UpdateProgressBarSlider(static_cast<float>(std::min(m_resourcesContributed, cost)) /
                                         static_cast<float>(cost));
        overlay->UpdateProgressBarText(NumericFormatter::ToDelimitedString(m_resourcesContributed) + " / " +
                                       NumericFormatter::ToDelimitedString(cost) +
                                       UIMarkup::GetResourceTextIcon(GetContributionType()));
        return;
    }
    // A total of 0 means there is no time to show, and leaving here also avoids dividing by it.
    // With 600 in total and 150 elapsed the slider is at 0.25 and the text tells the remaining
    // 450.
    const double total = GetJobTimeTotal(0);
    if (total <= 0) return;
    const double elapsed = GetScaledElapsed();
    overlay->UpdateProgressBarSlider(static_cast<float>(std::min(elapsed, total) / total));
    overlay->UpdateProgressBarText(UIMarkup::GetRoundedTimeString(total - elapsed));
}

void WonderHelper::SetProgressBarIcon() const {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay) return;
    const TagEnum reward = GetHarvestResourceType();
    const char* icon = nullptr;
    // The first match wins: a tactic, then a resource, then mercenaries. Without a match the bar
    // keeps the icon it had.
    if (Has(TagEnum::wonder_spell))
        icon =
            ec.HasTag(TagEnum::wonder_terra_cotta_army) ? "wonder_summon_terracottaarmy" : "wonder_colosseum_empower";
    else if (reward != TagEnum::NULL_TAG)
        icon = reward == TagEnum::GOLD   ? "gold"
               : reward == TagEnum::OIL  ? "oil"
               : reward == TagEnum::FOOD ? "food"
                                         : "items";
    else if (Has(TagEnum::wonder_hire_troop))
        icon = "icon_action_troop_type_b";
    if (icon) overlay->SetProgressBarIcon(icon, "isSpriteSmall");
}

// EndCollecting calls this too, so that the bar appears when the cooldown starts under a selected
// wonder. The buff effect comes before the checks and is therefore shown whether or not a cooldown
// runs.
void WonderHelper::Select() {
    if (ec.HasTag(TagEnum::boost)) ShowBuffEffect();
    if (!IsConstructed() || !CanBeHarvested() || !OnCooldown()) return;
    PowerCooldown::ShowBar(ec, true);
    SetProgressBarIcon();
}

// Does not ask OnCooldown, unlike Select: the cooldown may have run out while the wonder was
// selected, and the bar still has to go.
void WonderHelper::Unselect() {
    if (ec.HasTag(TagEnum::boost)) HideBuffEffect();
    if (IsConstructed() && CanBeHarvested()) PowerCooldown::ShowBar(ec, false);
}

// --- icons

// While items speed up the job, a banner says so.
template <class Action>
std::function<void()> WonderHelper::UnlessInFlight(Action action) const {
    // The returned function may run after the wonder is gone, so it holds a reference to the
    // entity instead of this. The action gets the helper that is found at that time.
    return [self = engine::Ref(&ec), action] {
        auto* wonder = self ? self->Get<WonderHelper>() : nullptr;
        if (wonder && !JobSpeedUps::RefuseWhileInFlight(wonder->ec)) action(*wonder);
    };
}

// The tests are separate, not a chain, so an exchange icon can stand beside others. The order here
// is the order in the list.
void WonderHelper::FillActionIconDataList(Icons& list) {
    const int32_t state = m_stateMachine.nextState;
    if (state == STATE_CONSTRUCTION2) AddWorkIcon(list);
    if (state == STATE_WORKING2) AddJobIcons(list);
    if (CanBeExchanged()) AddExchangeIcon(list);
    if (state == STATE_REPLACING2) AddReplacingIcon(list);
    if (IsConstructed()) AddPowerIcons(list);
}

void WonderHelper::AddWorkIcon(Icons& list) const {
    ActionIconData& icon = list.emplace_back(ActionIconData::Make("action_work", "upgrade"));
    icon.costType = GetContributionType();
    icon.cost = static_cast<float>(GetContributionAmount());
    icon.citizensConsumed = NumCitizensConsumed();
    icon.showDiscount = GetContributionPercentDiscount() > 0;
    icon.action = UnlessInFlight([](WonderHelper& self) { WinMgr::ShowWorkWin(self.ec); });
}

void WonderHelper::AddJobIcons(Icons& list) const {
    const int32_t cost = ec.GetJobBuyThroughCost();
    ActionIconData& finish = list.emplace_back(ActionIconData::Make("action_finish", "finish"));
    // With a price of 0 the icon finishes the job directly instead of offering speed-ups.
    if (cost > 0 && Util::CanShowSpeedUpActionForJob(cost, AllianceSpeedupRequestUtility::SpeedupType::BUILDING)) {
        finish.title = MiscMessageMgr::GetInterned("action_speed_up");
        finish.action = UnlessInFlight([](WonderHelper& self) { WinMgr::ShowSpeedUpUseWin(self.ec); });
    } else {
        finish.cost = static_cast<float>(cost);
        finish.costType = TagEnum::GEMS;
        finish.action = UnlessInFlight([](WonderHelper& self) { WinMgr::BuyThroughOrAskForCrowns(self.ec); });
    }
    ActionIconData& cancel = list.emplace_back(ActionIconData::Make("action_cancel", "cancel"));
    cancel.action = UnlessInFlight([](WonderHelper& self) { self.ShowWonderCancelPopup(); });
}

void WonderHelper::AddExchangeIcon(Icons& list) const {
    ActionIconData& icon = list.emplace_back(
        ActionIconData::Make(IsConstructed() ? "wonder_replace_action" : "wonder_change_action", "wonderswap"));
    // During a guided sequence that forbids the change the icon stays in the list, but a tap opens
    // nothing.
    icon.action = UnlessInFlight([](WonderHelper& self) {
        if (!RailsMgr::IsEnabled() || !RailsMgr::NoWonderChange()) WinMgr::ShowWonderReplaceWin(self.ec);
    });
}

void WonderHelper::AddReplacingIcon(Icons& list) const {
    const int32_t cost = ec.GetJobBuyThroughCost();
    ActionIconData& finish = list.emplace_back(ActionIconData::Make("action_finish", "finish"));
    if (cost > 0 && GlobalVars::InstantToSpeedUpOverride && Util::HasActiveArchive()) {
        finish.title = MiscMessageMgr::GetInterned("action_speed_up");
        finish.action = UnlessInFlight([](WonderHelper& self) { WinMgr::ShowSpeedUpUseWin(self.ec); });
        return;
    }
    finish.cost = static_cast<float>(cost);
    finish.costType = TagEnum::GEMS;
    finish.action = UnlessInFlight([](WonderHelper& self) { self.AskToFinishReplace(); });
}

void WonderHelper::AskToFinishReplace() {
    const int32_t cost = ec.GetJobBuyThroughCost();
    // With too few gems the question is skipped and BuyThroughReplace is called at once with the
    // full price.
    if (OwnerTotal(TagEnum::GEMS) < cost) return BuyThroughReplace(cost);
    // An empty offer says that the wonder is gone or its job has ended; otherwise price and time
    // are those of the moment of asking.
    const auto getOffer = [self = engine::Ref(&ec)]() -> std::optional<WinMgr::FinishOffer> {
        if (!self || !self->IsUpgrading()) return {};
        return WinMgr::FinishOffer{self->GetJobBuyThroughCost(), self->GetJobTimeLeft()};
    };
    // The price is worked out again on confirming, because it can have changed since the question
    // was opened.
    WinMgr::AskToFinishNow(getOffer, [self = engine::Ref(&ec)] {
        if (!JobSpeedUps::RefuseWhileInFlight(*self))
            self->Get<WonderHelper>()->BuyThroughReplace(self->GetJobBuyThroughCost());
    });
}

void WonderHelper::AddPowerIcons(Icons& list) const {
    const auto add = [&](const char* id, const char* title, void (WonderHelper::*collect)()) {
        ActionIconData& icon = list.emplace_back(ActionIconData::Make(title, "finish_cooldown_food"));
        icon.id = id;
        icon.canDo = [this] { return IsReady(); };
        icon.action = [self = engine::Ref(&ec), collect] {
            auto* wonder = self ? self->Get<WonderHelper>() : nullptr;
            if (wonder && wonder->IsReady()) (wonder->*collect)();
        };
    };
    if (Has(TagEnum::wonder_reset_wonder_powers))
        add("action_reset_powers", "reset_wonders", &WonderHelper::CollectWonderPowerResetWonderPowers);
    if (Has(TagEnum::wonder_temp_bonus))
        add("action_wonder_bonus", "enable_wonder_boost", &WonderHelper::CollectTemporaryWonderBoost);
}

std::string WonderHelper::DescribeRefund() const {
    const auto [resource, amount] = GetRefund();
    // This picks just the text; the amount comes from GetRefund. Once the elapsed time equals the
    // buffer, the text is already that of the half refund.
    const bool isFull = GetScaledElapsed() < GlobalVars::FREE_CANCEL_BUFFER;
    return Util::WithRoomForRefund(
        MiscMessageMgr::GetWithLoc(isFull ? "popup_wonder_refund_full" : "popup_wonder_refund_half",
                                   NumericFormatter::ToDelimitedString(amount),
                                   UIMarkup::GetResourceTextIcon(resource)),
        resource, amount);
}

// The work, or the time for a full refund, may end while the question is open.
void WonderHelper::ShowWonderCancelPopup() {
    // Finds the wonder only while it is still being worked on. A null result makes update close
    // the popup and makes the confirmation do nothing.
    const auto find = [self = engine::Ref(&ec)]() -> WonderHelper* {
        auto* wonder = self ? self->Get<WonderHelper>() : nullptr;
        return wonder && wonder->m_stateMachine.nextState == STATE_WORKING2 ? wonder : nullptr;
    };
    const auto update = [find](PopupWinController& popup) {
        const WonderHelper* wonder = find();
        wonder ? popup.bodyLabel->SetText(wonder->DescribeRefund()) : popup.OnClose();
    };
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_cancel"), DescribeRefund(), update, [find] {
        WonderHelper* wonder = find();
        if (wonder && !JobSpeedUps::RefuseWhileInFlight(wonder->ec)) wonder->CancelWork();
    });
}

// --- rows

void WonderHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    if (!IsConstructed() && m_stateMachine.nextState != STATE_REPLACING2) {
        // While a job runs, NumStagesComplete already counts the stage being built, so it is taken
        // off: 2 counted with a job running show as 1. The lower bound keeps the number from going
        // negative.
        const int32_t stages = NumStages(), done = std::max(NumStagesComplete() - (IsUpgrading() ? 1 : 0), 0);
        list.push_back({.title = std::to_string(done) + "/" + std::to_string(stages),
                        .subtitle = MiscMessageMgr::GetWithLoc("wonder_stages"),
                        .max = static_cast<float>(stages),
                        .current = static_cast<float>(done),
                        .spriteId = "icon_wonder_stages"});
    }
    if (!ec.pm) return;
    for (InfoBarData& row : Util::FillWonderInfo(*ec.pm, ec.entityId, false)) list.push_back(std::move(row));
}

}  // namespace game
