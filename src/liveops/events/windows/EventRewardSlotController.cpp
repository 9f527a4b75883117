/*
 * Shows one reward of the event and lets the player claim it. Init stores which reward it is and
 * fills in the item; UpdateUI then derives the look from the player's data, so it can be called
 * whenever that changes. OnClaim starts the pass purchase if the reward still needs it, and
 * otherwise sends the claim and redraws. Reset forgets the reward and hides the slot.
 */
#include "liveops/events/windows/EventRewardSlotController.h"

#include <string>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventEarnedReward.h"
#include "liveops/events/windows/EventTaps.h"
#include "liveops/events/windows/EventWinController.h"
#include "liveops/offers/SaleItem.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerEvents.h"
#include "ui/hud/WinMgrHud.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

const engine::TemplateComponent<EventRewardSlotController> s_eventRewardSlot("EventRewardSlotController");

constexpr float UNEARNED_ALPHA = 0.5f, EARNED_ALPHA = 1;

}  // namespace

void EventRewardSlotController::Init(const SaleItem& item, const Reward& reward) {
    m_reward = reward;
    if (Util::IsSpell(item.tag))
        itemPicture->ShowTactic(item.tag, Main::pm()->GetSpellLevel(item.tag));
    else
        itemPicture->Show(item.GetSpriteName());
    countLabel->SetText("x" + NumericFormatter::ToDelimitedString(item.amount));
    Extensions::TrySetText(titleLabel, WinMgr::GetDisplayName(item));
    // The item is captured by value, because the caller's may be gone by the time of a tap.
    Util::SetOnClick(&Object(), engine::Callback<>([item] { WinMgr::ShowInfo(item); }));
    claimButton->SetOnClick(engine::Callback<>(this, [this] { OnClaim(); }));
    Object().SetActive(true);
    UpdateUI();
}

void EventRewardSlotController::Reset() {
    m_reward = {};
    Object().SetActive(false);
}

bool EventRewardSlotController::IsEarned() const {
    // An id of -1 means that there is no reward: it is neither earned nor claimed, and the
    // player's data isn't asked.
    return m_reward.id != -1 && Main::pm()->sm.IsEventRewardEarned(m_reward.source, m_reward.id);
}

bool EventRewardSlotController::IsClaimed() const {
    return m_reward.id != -1 && Main::pm()->sm.IsEventRewardClaimed(m_reward.source, m_reward.id);
}

bool EventRewardSlotController::LacksPass() const {
    return m_reward.needsPass && !Main::pm()->HasPurchasedEventPass();
}

void EventRewardSlotController::UpdateUI() {
    const bool isTrack = m_reward.source == EventRewardSource::REWARD_TRACK;
    // An unearned reward is dimmed and has the state label; an earned one gets the button; a
    // claimed one gets the checkmark and the label again.
    const bool isClaimed = IsClaimed(), isEarned = IsEarned(), canClaim = isEarned && !isClaimed;
    const float alpha = isEarned ? EARNED_ALPHA : UNEARNED_ALPHA;
    itemPicture->SetTint({1, 1, 1, alpha});
    countLabel->SetAlpha(alpha);
    // An earned reward that still lacks the pass has a button but no glow, as that button sells
    // the pass.
    glowEffect->SetActive(canClaim && !LacksPass());
    checkmarkSprite->SetActive(isClaimed);
    lockSprite->SetActive(LacksPass());
    claimButton->Object().SetActive(canClaim);
    stateLabel->Object().SetActive(!canClaim);
    if (canClaim) {
        claimButton->Object().GetComponentInChildren<engine::Label>(true)->SetText(
            MiscMessageMgr::GetWithLoc(LacksPass() ? "event_reward_buy_pass" : "leaderboard_bonuses_claim"));
        // Buying needs the store, so that button is enabled only when PurchaseMgr is ready; a
        // plain claim doesn't wait for it.
        LacksPass() ? Util::EnableButton(claimButton, PurchaseMgr::IsReady(), Util::ButtonColor::Blue)
                    : Util::GreenOutButton(claimButton);
    } else if (isClaimed || !isTrack) {
        // Points are named just for the reward track, so an unearned reward from another source
        // leaves the label blank.
        stateLabel->SetText(isClaimed ? MiscMessageMgr::GetWithLoc("video_ad_claimed") : std::string());
    } else {
        stateLabel->SetText(
            MiscMessageMgr::GetWithLoc("event_reward_rp", NumericFormatter::ToDelimitedString(m_reward.rpNeeded)));
    }
}

// A claim counts at once, so that a second tap finds nothing to claim; if the server refuses it, it is open again.
void EventRewardSlotController::OnClaim() {
    DBG::AddEventHistory("event_reward_claim_" + std::string(ToText(m_reward.source)) + "_" +
                         std::to_string(m_reward.id) + "_click");
    // While this holds, a tap is recorded but claims and buys nothing.
    if (EventTaps::IsGuided()) return;
    // The reward stays unclaimed here; it takes another tap once the player has the pass.
    if (LacksPass()) return WinMgr::eventWin()->eventPassBanner->InitiatePurchase();
    // Looked up afresh, since the reward may have been claimed after the button was drawn, for
    // example through another slot with the same source and id.
    const auto reward = Main::pm()->sm.GetEventEarnedReward(m_reward.source, m_reward.id);
    if (!reward || reward->IsClaimed) return;
    // Runs now and again as the request's callback. By then the window or this slot may be gone,
    // so both are checked, while the events button is updated either way.
    const auto refresh = [self = engine::Ref(this)] {
        if (auto* window = WinMgr::eventWin(Load::Never)) window->UpdateTabNotif();
        if (self) self->UpdateUI();
        WinMgr::UpdateEventsButton();
    };
    ServerHVMREST::ClaimEventReward(reward, refresh);
    refresh();
}

}  // namespace game
