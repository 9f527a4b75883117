/*
 * Describes the event until its summary begins, then shows the player's results and the state of
 * the rewards. Open chooses between the two, and Refresh goes back to Open if the choice has
 * changed or the ranks are still awaited, so each refresh gives ShowSummary another try. Once the
 * summary stands, a refresh only updates the delivery panel. ShowDelivery has UpdateRewards write
 * the reward flags into EventConfig and then reads them back from there.
 */
#include "liveops/events/windows/EventInfoPage.h"

#include <string>
#include <utility>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventData.h"
#include "liveops/events/EventGoalConfig.h"
#include "liveops/events/EventLeaderboardConfig.h"
#include "liveops/events/EventNameUtil.h"
#include "liveops/events/windows/EventTaps.h"
#include "liveops/events/windows/EventWinController.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<EventInfoPage> s_eventInfoPage("EventInfoPage");

// What the pass adds is listed in the window about the pass.
std::string DescribeEvent(const EventConfig& event) {
    // The configured texts are escaped so that they can't act as markup; the color added to the
    // modifiers below is meant to.
    std::string text = UIMarkup::Escape(event.description) + "\n\n" + UIMarkup::Escape(event.summary), modifiers;
    for (const auto& modifier : event.xpModifiers) {
        if (modifier->NeedsEventPass()) continue;
        modifiers += "• " + EventNameUtil::GetNameForGoalWithStat(modifier->stat, modifier.get()) +
                     Extensions::Colorized("\n   +" + modifier->GetXpString(), UIMarkup::darkGreenColor, true) + "\n";
    }
    // The header appears only if a modifier is left, as those that need the pass are skipped.
    if (!modifiers.empty()) text += "\n\n" + MiscMessageMgr::GetWithLoc("event_desc_xp_mods_header") + "\n" + modifiers;
    return text;
}

// A board on which nothing was earned is never unpaid, so it doesn't hold back the other one in
// UpdateRewards.
bool IsUnpaid(const PlayerModel& player, EventRewardSource board, const std::vector<SaleItem>& rewards) {
    return !rewards.empty() && player.sm.GetNumClaimedEventRewards(board) == 0;
}

}  // namespace

void EventInfoPage::Init() {
    EventTaps::OnTap(&claimButton->Object(), "event_claim_rewards_click",
                     [] { WinMgr::eventWin()->ClaimLeaderboardRewards(); });
}

void EventInfoPage::SetSplash(engine::TexturePtr texture) {
    defaultSplash->SetActive(!texture);
    splashImage->Object().SetActive(texture != nullptr);
    // The move comes last, as the lines above still test the texture.
    splashImage->SetTexture(std::move(texture));
}

void EventInfoPage::Open() {
    const bool isOver = EventConfig::HasStartedInSummary();
    descriptionPanel->Object().SetActive(!isOver);
    summaryPanel->Object().SetActive(isOver);
    deliveryPanel->SetActive(isOver);
    isOver ? ShowSummary() : ShowDescription();
}

void EventInfoPage::Refresh() {
    const bool isOver = EventConfig::HasStartedInSummary();
    // A visible spinner means that the ranks were missing last time, so the page is built again to
    // check for them.
    if (summaryPanel->Object().IsActiveSelf() != isOver || summarySpinner->IsActiveSelf()) return Open();
    if (isOver) ShowDelivery();
}

void EventInfoPage::ShowDescription() {
    summarySpinner->SetActive(false);  // may still show from the previous event
    if (const auto& event = Main::gameConfig().eventConfig) descriptionLabel->SetText(DescribeEvent(*event));
    descriptionPanel->ResetPosition();
}

// --- after the event

void EventInfoPage::ShowSummary() {
    const auto& event = Main::gameConfig().eventConfig;
    if (!event || !Main::pm()->sm.GetEventData()) return;
    Util::DestroyChildren(*summaryTable, true);
    const bool isWaiting = IsWaitingForRanks();
    summarySpinner->SetActive(isWaiting);
    // Takes back what Open has just shown: until the ranks are known, nothing can be said about
    // rewards.
    deliveryPanel->SetActive(!isWaiting);
    if (isWaiting) return;
    AddSummaryRows();
    summaryPanel->ResetPosition();
    ShowDelivery();
}

// The summary waits for the player's ranks, as the rewards depend on them. Requests that have failed are repeated.
bool EventInfoPage::IsWaitingForRanks() {
    constexpr double RETRY_SECONDS = 10;
    const EventData& data = *Main::pm()->sm.GetEventData();
    const auto& boards = Main::gameConfig().eventConfig->leaderboardConfig;
    // The retry time moves on for as long as a request is seen running. If that was last the case
    // at 100 seconds and the request failed, the next one is sent at 110 at the earliest.
    if (data.isSyncingGlobalLeaderboards || data.isSyncingGroupLeaderboards) {
        m_nextRankRequest = Main::getTime() + RETRY_SECONDS;
        return true;
    }
    // A player who can't be on the boards will get no ranks, so the summary doesn't wait for them.
    if (!data.CanBeOnLeaderboards()) return false;
    // A negative rank is unknown. The group's rank counts only where group boards are enabled.
    const bool isKnown = data.GlobalRank >= 0 && (data.GroupRank >= 0 || !boards->IsGroupLeaderboardEnabled());
    if (isKnown || Main::getTime() < m_nextRankRequest) return !isKnown;
    // Called for the requests they start, not for the ranks they return; the page goes on waiting
    // until a later refresh finds the ranks.
    Main::pm()->sm.GetEventGlobalRank();
    Main::pm()->sm.GetEventGroupRank();
    return true;
}

void EventInfoPage::AddSummaryRows() {
    const ServerModel& progress = Main::pm()->sm;
    const auto& boards = Main::gameConfig().eventConfig->leaderboardConfig;
    const bool isRanked = progress.CanBeOnEventLeaderboards();
    const bool hasGroup = isRanked && boards && boards->IsGroupLeaderboardEnabled();
    const auto add = [this](const char* label) -> EventLeagueRewardSlotController& {
        auto& row = Util::AddCopy(*summarySlot, *summaryTable);
        row.Object().SetActive(true);
        row.Init(MiscMessageMgr::GetWithLoc(label));
        return row;
    };
    // Rows appear in the order of the calls below, and a board without rewards gets none.
    const auto addRewards = [&add](const char* label, const std::vector<SaleItem>& rewards) {
        if (!rewards.empty()) add(label).SetRewards(rewards);
    };
    // Zero is a result and is shown; a negative number, such as an unknown rank, gets no row.
    const auto addNumber = [&add](const char* label, int32_t number) {
        if (number >= 0) add(label).SetAmount(NumericFormatter::ToDelimitedString(number));
    };
    if (isRanked) addRewards("event_global_rewards", progress.GetEventEarnedGlobalLeaderboardRewards());
    if (hasGroup) addRewards("event_group_rewards", progress.GetEventEarnedGroupLeaderboardRewards());
    addNumber("event_total_xp", progress.GetEventXP());
    addNumber("event_total_rp", progress.GetEventRP());
    if (isRanked) addNumber("event_global_finish", progress.GetEventGlobalRank());
    if (hasGroup) addNumber("event_group_finish", progress.GetEventGroupRank());
}

void EventInfoPage::UpdateRewards() {
    const PlayerModel& player = *Main::pm();
    const auto global = player.sm.GetEventEarnedGlobalLeaderboardRewards();
    const auto group = player.sm.GetEventEarnedGroupLeaderboardRewards();
    const bool hasRewards = !global.empty() || !group.empty();
    // Both boards have to be settled. If the global rewards are claimed and those of the group
    // aren't, this is false and the claim stays open; without rewards it is false as well.
    const bool isPaid = hasRewards && !IsUnpaid(player, EventRewardSource::GLOBAL_LEADERBOARD, global) &&
                        !IsUnpaid(player, EventRewardSource::GROUP_LEADERBOARD, group);
    EventConfig::SetHasRewards(hasRewards);
    EventConfig::SetHasClaimReward(isPaid);
}

// The boards are paid some time after the event, when the last reports have reached the server.
void EventInfoPage::ShowDelivery() {
    // Has to come first, as the flags read next are set there.
    UpdateRewards();
    const bool hasRewards = EventConfig::HasRewardsToClaim(), isPaid = EventConfig::HasClaimedReward();
    claimButton->Object().SetActive(hasRewards);
    // Without rewards the button stays hidden, and the states below don't apply.
    if (!hasRewards) return deliveryLabel->SetText(MiscMessageMgr::GetWithLoc("event_rewards_none_earned"));
    const bool canClaim = !isPaid && EventConfig::HasStartedClaimPeriod();
    // The button is green only while a claim is possible; it is gray both before the claim period
    // and after the claim, and its text tells the two apart.
    canClaim ? Util::GreenOutButton(claimButton) : Util::GrayOutButton(claimButton);
    claimButton->Object().GetComponentInChildren<engine::Label>(true)->SetText(
        MiscMessageMgr::GetWithLoc(isPaid ? "video_ad_claimed" : "event_claim_rewards_label"));
    // The remaining time in the last case is written once per call, so it advances only when the
    // page is refreshed.
    if (isPaid)
        deliveryLabel->SetText(MiscMessageMgr::GetWithLoc("event_claim_rewards_delivered"));
    else if (canClaim)
        deliveryLabel->SetText(MiscMessageMgr::GetWithLoc("event_rewards_ready"));
    else
        deliveryLabel->SetText(MiscMessageMgr::GetWithLoc(
            "event_claim_rewards_pending_label", UIMarkup::GetTimeString(EventConfig::GetSecondsUntilClaim())));
}

}  // namespace game
