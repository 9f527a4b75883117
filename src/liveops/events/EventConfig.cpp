/*
 * Builds events from server records or XML nodes and tells which phase the current one is in. The
 * static methods work on the event held by Main::gameConfig(), and the phase questions first ask
 * DoesValidEventExist, which also guards against a null event. Phases follow from comparing the
 * unwarped clock with the event's dates. TerminateEvent drops the event together with its sale
 * entry and popup, then refreshes the windows concerned.
 */
#include "liveops/events/EventConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/EventsSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "liveops/events/EventLeaderboardConfig.h"
#include "liveops/events/EventPassConfig.h"
#include "liveops/events/EventRewardConfig.h"
#include "liveops/events/EventStageConfig.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "player/PlayerModel.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

// Refers to the config's own pointer, so it turns null once TerminateEvent has reset it. Copy it
// to keep the event alive beyond that.
const std::shared_ptr<EventConfig>& CurrentEvent() {
    return Main::gameConfig().eventConfig;
}

// Negative once the time has passed.
double SecondsFromNow(DateTime time) {
    return std::chrono::duration<double>(time - Main::GetUnwarpedDateTime()).count();
}

std::string ReadEventText(const JsonValue& value) {
    return value.IsText() ? *value.AsText() : std::string();
}

void ReadEventTime(const JsonValue& value, DateTime& time) {
    // A value that isn't a whole number leaves the time as it was.
    if (const auto milliseconds = value.To<int64_t>()) time = FromEpochMilliseconds(*milliseconds);
}

}  // namespace

std::shared_ptr<EventConfig> EventConfig::GetByServer(const JsonValue& record) {
    auto event = std::make_shared<EventConfig>();
    event->splashURL = ReadEventText(record["splashURL"]);
    event->teaser = ReadEventText(record["teaser"]);
    event->title = ReadEventText(record["title"]);
    event->summary = ReadEventText(record["summary"]);
    event->description = ReadEventText(record["description"]);
    event->bundleSize = record["bundleSize"].ToInt();
    ReadEventTime(record["countdownStartTime"], event->startDate);
    ReadEventTime(record["activeStartTime"], event->activeDate);
    ReadEventTime(record["summaryStartTime"], event->summaryDate);
    ReadEventTime(record["claimStartTime"], event->awardStartDate);
    ReadEventTime(record["endTime"], event->endDate);
    // The pass and the leaderboards stay null when the record has no map for them, so users of a
    // server event must check. GetByXml always creates both.
    if (record["eventPass"].IsMap())
        event->eventPass = std::make_shared<const EventPassConfig>(EventPassConfig::GetByServer(record["eventPass"]));
    event->xpModifiers = EventGoalConfig::GetManyByServer(record["eventXPModifiers"], true);
    event->stages = EventStageConfig::GetManyByServer(record["stages"]);
    event->rewards = EventRewardConfig::GetManyByServer(record["rewards"]);
    if (const JsonValue& boards = record["leaderboardConfig"]; boards.IsMap())
        event->leaderboardConfig =
            std::make_shared<const EventLeaderboardConfig>(EventLeaderboardConfig::GetByServer(boards));
    return event;
}

std::shared_ptr<EventConfig> EventConfig::GetByXml(const BXmlNode& node) {
    auto event = std::make_shared<EventConfig>();
    event->splashURL = Util::BXmlString(node, "imageURL", "");
    event->bundleSize = Util::BXmlLong(node, "bundleSize", 0);
    event->startDate = Util::BXmlDateTime(node, "countdownDate");
    event->activeDate = Util::BXmlDateTime(node, "activeDate");
    event->summaryDate = Util::BXmlDateTime(node, "claimDate");
    event->endDate = Util::BXmlDateTime(node, "endDate");
    event->teaser = Util::BXmlString(node, "teaser", "");
    event->title = Util::BXmlString(node, "title", "");
    event->description = Util::BXmlString(node, "description", "");
    event->summary = Util::BXmlString(node, "summary", "");
    // The stages are handed the event as filled so far: its dates and texts are set, its rewards
    // not yet.
    event->stages = EventStageConfig::GetManyByXml(node.FindChild("stages").FindChildren("stage"), *event);
    event->rewards = EventRewardConfig::GetManyByXml(node.FindChild("rewards").FindChildren("reward"));
    event->eventPass = std::make_shared<const EventPassConfig>(EventPassConfig::GetByXml(node.FindChild("eventPass")));
    event->xpModifiers = EventGoalConfig::GetManyByXml(node.FindChild("xpModifiers").FindChildren("modifier"), nullptr);
    event->leaderboardConfig = std::make_shared<const EventLeaderboardConfig>(
        EventLeaderboardConfig::GetByXml(node.FindChild("leaderboards")));
    // Derived here, whereas the server sends its own time: a summary that starts at 10:00 opens
    // the claims at 12:00. Needs summaryDate to be read already.
    event->awardStartDate = event->summaryDate + std::chrono::hours(2);
    return event;
}

// --- this event

int32_t EventConfig::MaxRP() const {
    // Rewards are grouped by the points they need; without any the result is 0.
    int32_t most = 0;
    for (const auto& [points, list] : rewards) most = std::max(most, points);
    return most;
}

// The event keeps ownership, so the pointer is good only as long as the event lives. Null for an
// unknown id.
const EventStageConfig* EventConfig::GetStageConfig(int32_t id) const {
    const auto found = std::ranges::find(stages, id, [](const auto& stage) { return stage->id; });
    return found == stages.end() ? nullptr : found->get();
}

const EventRewardConfig* EventConfig::FindTrackReward(int32_t id) const {
    for (const auto& [points, list] : rewards)
        for (const auto& reward : list)
            if (reward->id == id) return reward.get();
    return nullptr;
}

// Looks only at the group with the most points. If that holds no reward for the pass, the answer
// is null, even if a lower group has one.
const EventRewardConfig* EventConfig::GetLastEventPassReward() const {
    const auto* last = rewards.Find(MaxRP());
    if (!last) return nullptr;
    const auto found = std::ranges::find_if(*last, [](const auto& reward) { return reward->NeedsEventPass(); });
    return found == last->end() ? nullptr : found->get();
}

std::vector<SaleItem> EventConfig::GetAllClaimableEventPassRewards() const {
    std::vector<SaleItem> items;
    // Without a player no points are held, so only groups that need none can pass.
    const int32_t held = Main::pm() ? Main::pm()->GetEventRP() : 0;
    for (const auto& [points, list] : rewards) {
        // Reaching the number is enough: with 500 points held, the group at 500 counts and the one
        // at 501 doesn't.
        if (points > held) continue;
        for (const auto& reward : list)
            if (reward->NeedsEventPass() && !reward->rewards.empty()) items.push_back(reward->rewards.front());
    }
    return items;
}

// The text is this event's, but the phase is that of the current event, as HasStartedInCountdown
// is static. The two time texts below work the same way.
std::string EventConfig::GetEventTitle() const {
    return HasStartedInCountdown() ? teaser : title;
}

std::string EventConfig::GetTimeFlavorText() const {
    return MiscMessageMgr::GetWithLoc(HasStartedInCountdown() ? "event_preview_time_label"
                                      : HasStartedInSummary() ? "event_reward_time_label"
                                                              : "event_during_time_label");
}

std::string EventConfig::GetTimeLabel() const {
    // Counts towards the end of the running phase: to activeDate in the countdown, to endDate in
    // the summary, otherwise to summaryDate. The last also applies when no valid event exists.
    const DateTime next = HasStartedInCountdown() ? activeDate : HasStartedInSummary() ? endDate : summaryDate;
    return UIMarkup::GetTimeString(SecondsFromNow(next));
}

// --- the current event

bool EventConfig::DoesValidEventExist() {
    return GlobalVars::EventSystemEnabled && GlobalVars::EventId != "0" && CurrentEvent() &&
           Main::GetUnwarpedDateTime() <= CurrentEvent()->endDate;
}

bool EventConfig::HasEventStarted() {
    return DoesValidEventExist() && Main::GetUnwarpedDateTime() >= CurrentEvent()->startDate;
}

// Doesn't look at startDate, so it is also true before the countdown begins; HasEventStarted tells
// the two apart.
bool EventConfig::HasStartedInCountdown() {
    return DoesValidEventExist() && Main::GetUnwarpedDateTime() < CurrentEvent()->activeDate;
}

bool EventConfig::HasStartedInActive() {
    return DoesValidEventExist() && CurrentEvent()->IsActive(Main::GetUnwarpedDateTime());
}

// Stays true until the event ends, so it overlaps with the claim period.
bool EventConfig::HasStartedInSummary() {
    return DoesValidEventExist() && Main::GetUnwarpedDateTime() >= CurrentEvent()->summaryDate;
}

bool EventConfig::HasStartedClaimPeriod() {
    return DoesValidEventExist() && Main::GetUnwarpedDateTime() >= CurrentEvent()->awardStartDate;
}

bool EventConfig::HasRewardsToClaim() {
    return DoesValidEventExist() && CurrentEvent()->hasRewards;
}

bool EventConfig::HasClaimedReward() {
    return DoesValidEventExist() && CurrentEvent()->claimed;
}

// Asks only whether an event is loaded, not whether it is valid, so the result turns negative
// after the claims have opened. 0 may also mean that there is no event.
double EventConfig::GetSecondsUntilClaim() {
    return CurrentEvent() ? SecondsFromNow(CurrentEvent()->awardStartDate) : 0;
}

double EventConfig::GetSecondsUntilEnd() {
    return CurrentEvent() ? SecondsFromNow(CurrentEvent()->endDate) : 0;
}

// Without a current event the value is dropped.
void EventConfig::SetHasRewards(bool value) {
    if (CurrentEvent()) CurrentEvent()->hasRewards = value;
}

void EventConfig::SetHasClaimReward(bool value) {
    if (CurrentEvent()) CurrentEvent()->claimed = value;
}

// Hides the event's window while its config is still there, then removes the data, and refreshes
// the promotions window and the panel last, so that they are updated without the event.
void EventConfig::TerminateEvent() {
    WinMgr::HideEventWin();
    GlobalVars::EventId = GlobalVars::EventInfoHash = "0";
    GameConfig& config = Main::gameConfig();
    config.eventConfig.reset();
    if (GlobalVars::EnableSaleSystem) config.saleConfigs.Remove(PromoWinController::EVENT_PASS_HASH);
    if (PlayerModel* player = Main::pm()) player->RemovePopupInfo(PromoWinController::EVENT_PASS_HASH);
    WinMgr::ReinitPromoWin();
    // The panel may be null here, and then there is nothing to update.
    if (LAYPWinController* panel = WinMgr::laypWin(Load::Never)) panel->UpdateUI();
}

}  // namespace game
