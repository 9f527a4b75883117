/*
 * Presents the pass of the current event: its final reward, the rewards this player could claim
 * immediately, and the bonuses it brings. Show hides the whole panel if there is no event or the
 * event has no pass; otherwise it refills each part from the configuration, so it can be called
 * again when the event or the player's progress changes. AddBonus serves both the boosts and the
 * goal modifiers, which therefore share one table.
 */
#include "liveops/offers/windows/EventPassOfferController.h"

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventGoalConfig.h"
#include "liveops/events/EventNameUtil.h"
#include "liveops/events/EventPassConfig.h"
#include "liveops/events/EventRewardConfig.h"
#include "liveops/offers/SaleItem.h"
#include "liveops/offers/windows/OfferItems.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<EventPassOfferController> s_eventPassOffer("EventPassOfferController");

}  // namespace

void EventPassOfferController::AddBonus(const std::string& title, const std::string& amount) {
    engine::SceneObject& row = *bonusSlot->Clone(bonusTable);
    row.SetActive(true);
    // The pattern slot must contain descendants with these two names, each with a label, as the
    // results are used unchecked.
    row.FindDescendant("bonusTitle")->GetComponent<engine::Label>()->SetText(title);
    row.FindDescendant("bonusAmount")->GetComponent<engine::Label>()->SetText(amount);
}

void EventPassOfferController::Show() {
    constexpr size_t WORTH_A_LIST = 3;
    const auto event = Main::gameConfig().eventConfig;
    // The visibility is set before the early return, so a panel left open by an earlier event
    // disappears.
    Object().SetActive(event && event->eventPass);
    if (!event || !event->eventPass) return;
    rewardUnlockLabel->SetText(MiscMessageMgr::GetWithLoc(
        "event_pass_info_flavor_reward",
        MiscMessageMgr::GetWithLoc("event_reward_rp", NumericFormatter::ToDelimitedString(event->MaxRP()))));
    // Cleared first, so that the reward of an earlier event doesn't stay when this one has no last
    // reward. Only the first item of that reward is shown.
    lastReward->Reset();
    if (const EventRewardConfig* last = event->GetLastEventPassReward(); last && !last->rewards.empty())
        lastReward->Init(last->rewards.front(), {.source = EventRewardSource::REWARD_TRACK,
                                                 .id = last->id,
                                                 .rpNeeded = last->pointsNeeded,
                                                 .needsPass = true});
    std::vector<SaleItem> claimable = event->GetAllClaimableEventPassRewards();
    // A short list is dropped entirely: two rewards show nothing, three show all. Grid and label
    // are hidden together below.
    if (claimable.size() < WORTH_A_LIST) claimable.clear();
    // Called with an empty list as well, so the grid is updated in that case too.
    ShowOfferItems(*claimableGrid, *claimableSlot, claimable, false);
    claimableGrid->SetActive(!claimable.empty());
    claimableLabel->Object().SetActive(!claimable.empty());
    claimableLabel->SetText(MiscMessageMgr::GetWithLoc("treasure_pass_instantly_get"));
    // The table is emptied once, before both loops add to it.
    Util::DestroyChildren(*bonusTable, true);
    for (const BoostEffectConfig& boost : event->eventPass->boosts)
        AddBonus(EventNameUtil::GetBoostDisplayName(boost), EventNameUtil::GetBoostAmountDisplayName(boost));
    for (const auto& modifier : event->xpModifiers)
        if (modifier->NeedsEventPass())
            AddBonus(EventNameUtil::GetNameForGoalWithStat(modifier->stat, modifier.get()),
                     "+" + modifier->GetXpString());
}

}  // namespace game
