#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/DateTime.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;
struct EventGoalConfig;
struct EventLeaderboardConfig;
struct EventPassConfig;
struct EventRewardConfig;
struct EventStageConfig;
struct SaleItem;
class JsonValue;

// The live event that runs or comes, as the server defines it: Main::gameConfig().eventConfig. A sync may put another
// in its place at any time, so whoever acts later keeps ids, or a shared pointer.
//
//     startDate       activeDate          summaryDate                       endDate
//         | countdown     | goals count       | the results, and from awardStartDate on what the boards have earned
struct EventConfig {
    std::string splashURL;  // of its pictures
    int64_t bundleSize = 0;
    std::string teaser, title, summary, description;  // plain text; the teaser is its title until it begins
    DateTime startDate = MIN_DATE_TIME, activeDate = MIN_DATE_TIME, summaryDate = MIN_DATE_TIME;
    DateTime endDate = MIN_DATE_TIME, awardStartDate = MIN_DATE_TIME;
    std::vector<std::shared_ptr<const EventStageConfig>> stages;
    SmallerDictionary<int32_t, std::vector<std::shared_ptr<const EventRewardConfig>>> rewards;  // by points needed
    std::shared_ptr<const EventPassConfig> eventPass;
    std::vector<std::shared_ptr<const EventGoalConfig>> xpModifiers;
    std::shared_ptr<const EventLeaderboardConfig> leaderboardConfig;
    bool hasRewards = false, claimed = false;  // for the leaderboards; set by the event's window

    static std::shared_ptr<EventConfig> GetByServer(const JsonValue& record);
    static std::shared_ptr<EventConfig> GetByXml(const BXmlNode& node);

    // --- this event
    bool IsActive(DateTime now) const { return activeDate <= now && now < summaryDate; }
    int32_t MaxRP() const;  // the most points that a reward needs
    const EventStageConfig* GetStageConfig(int32_t id) const;
    const EventRewardConfig* FindTrackReward(int32_t id) const;
    const EventRewardConfig* GetLastEventPassReward() const;
    std::vector<SaleItem> GetAllClaimableEventPassRewards() const;  // those that buying the pass unlocks at once
    std::string GetEventTitle() const;
    std::string GetTimeFlavorText() const;
    std::string GetTimeLabel() const;

    // --- the current event. Without a valid one all of these are false.
    static bool DoesValidEventExist();
    static bool HasEventStarted();
    static bool HasStartedInCountdown();  // the event isn't active yet; also true before startDate
    static bool HasStartedInActive();     // the event is active and counts progress
    static bool HasStartedInSummary();
    static bool HasStartedClaimPeriod();
    static bool HasRewardsToClaim();
    static bool HasClaimedReward();
    static double GetSecondsUntilClaim();
    static double GetSecondsUntilEnd();  // below 0 once it has ended
    static void SetHasRewards(bool value);
    static void SetHasClaimReward(bool value);
    static void OnClaimRewardSuccess() { SetHasClaimReward(true); }
    static void TerminateEvent();

    static inline bool HasLoaded = false;  // the server has said whether there is an event
};

}  // namespace game
