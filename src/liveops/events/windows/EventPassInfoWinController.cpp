/*
 * Builds the window that explains the event's pass: its boosts, the goals it improves, its last
 * reward and, until it is bought, the purchase part. ShowWin stores a callback and fills the
 * window. UpdateUI can run again while the window is open, for instance after a purchase, because
 * it clears and rebuilds the lists. The callback waits for OnDisable, so it doesn't depend on the
 * close button.
 */
#include "liveops/events/windows/EventPassInfoWinController.h"

#include <utility>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventGoalConfig.h"
#include "liveops/events/EventNameUtil.h"
#include "liveops/events/EventPassConfig.h"
#include "liveops/events/EventRewardConfig.h"
#include "liveops/events/windows/EventWinController.h"
#include "liveops/events/windows/WinMgrEvents.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

constexpr engine::Rect EMBLEM{0, 0.33f, 1, 0.5f};  // the part of the event's picture that fits here

}  // namespace

void EventPassInfoWinController::ShowWin(std::function<void()> onClose) {
    m_onClose = std::move(onClose);
    UpdateUI();
}

void EventPassInfoWinController::Close() {
    DBG::AddEventHistory("event_pass_info_close_click");
    WinMgr::CloseEventPassInfoWin();
}

void EventPassInfoWinController::OnDisable() {
    WindowController::OnDisable();
    // The member is emptied before the call, so the callback runs at most once for each ShowWin,
    // even if it leads back here.
    if (const auto onClose = std::exchange(m_onClose, {})) onClose();
}

void EventPassInfoWinController::AddBonus(engine::SceneObject& list, const std::string& title,
                                          const std::string& amount) {
    engine::SceneObject& row = *engine::AddChild(list, *m_bonusSlot);
    row.SetActive(true);
    // The lookups aren't checked for null, so the slot must keep descendants with these two names,
    // each with a Label.
    row.FindDescendant("bonusTitle")->GetComponent<engine::Label>()->SetText(title);
    row.FindDescendant("bonusAmount")->GetComponent<engine::Label>()->SetText(amount);
}

void EventPassInfoWinController::UpdateUI() {
    const auto event = Main::gameConfig().eventConfig;
    // Without an event or a pass the window keeps what it showed before.
    if (!event || !event->eventPass) return;
    const bool isPurchased = Main::pm()->HasPurchasedEventPass();
    SetTitle(UIMarkup::Escape(event->GetEventTitle()));
    m_time->SetText(event->GetTimeFlavorText() + " " + event->GetTimeLabel());

    // The picture is borrowed from the event's window; if there is none, the splash gets a null
    // texture.
    const auto* window = WinMgr::eventWin(Load::Never);
    m_splash->SetTexture(window ? window->GetSplash() : nullptr);
    m_splash->SetUv(EMBLEM);

    Util::DestroyChildren(*m_baseList, true);
    for (const BoostEffectConfig& boost : event->eventPass->boosts)
        AddBonus(*m_baseList, EventNameUtil::GetBoostDisplayName(boost),
                 EventNameUtil::GetBoostAmountDisplayName(boost));
    // This part hides when the pass has no boosts; the goals' list below has no such switch.
    m_baseBonus->SetActive(!event->eventPass->boosts.empty());
    Util::DestroyChildren(*m_xpList, true);
    for (const auto& modifier : event->xpModifiers)
        if (modifier->NeedsEventPass())
            AddBonus(*m_xpList, EventNameUtil::GetNameForGoalWithStat(modifier->stat, modifier.get()),
                     "+" + modifier->GetXpString());

    for (const auto& label : m_activeLabels) label->SetActive(isPurchased);
    for (const auto& lock : m_lockedSprites) lock->SetActive(!isPurchased);
    // The slot starts out hidden, and Init shows it again just when there is a last reward with an
    // item in it. Of several items the first stands for the whole reward. The source and id let
    // the slot look up whether the player has earned and claimed it.
    m_rewardSlot->Reset();
    const EventRewardConfig* last = event->GetLastEventPassReward();
    if (last && !last->rewards.empty())
        m_rewardSlot->Init(last->rewards.front(), {.source = EventRewardSource::REWARD_TRACK,
                                                   .id = last->id,
                                                   .rpNeeded = last->pointsNeeded,
                                                   .needsPass = true});
    m_unlock->SetText(MiscMessageMgr::GetWithLoc(isPurchased ? "event_pass_info_flavor_reward_purchased"
                                                             : "event_pass_info_flavor_reward"));
    m_purchase->Object().SetActive(!isPurchased);
    m_purchase->UpdateUI();
}

void WinMgr::ShowEventPassInfoWin(const Action& onClose) {
    Open(eventWinInfo(), ASK_FIRST, [&](auto& win) { win.ShowWin(onClose); });
}

REGISTER_WINDOW(EventPassInfoWinController);

}  // namespace game
