/*
 * Checks how progress in an event is counted, rewarded, saved and merged with the server's
 * records. The fixture's tests share one JSON event and a clock that reads a plain number, so a
 * test sets the time and then reports stats. Reports fill goals, goals bring points and XP, and
 * points earn rows of the reward track; a pass token releases what waited for it. LoadData merges
 * a record into the local state, and loading the same record twice can give two results. Two tests
 * without the fixture cover leaderboard brackets and the spacing of the reward track.
 */
#include "liveops/events/EventData.h"

#include <gmock/gmock.h>

#include <map>
#include <random>

#include "core/io/UtilJson.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventGoalConfig.h"
#include "liveops/events/EventLeaderboardConfig.h"
#include "liveops/events/EventStageConfig.h"
#include "liveops/events/windows/EventLeagueRewardWinController.h"
#include "liveops/events/windows/EventTrackPage.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Times are in seconds. The event runs from 100 to 1000; its second stage opens at 300.
constexpr const char* EVENT = R"({"eventId": "fair", "dataHash": "1",
    "countdownStartTime": 0, "activeStartTime": 100000, "summaryStartTime": 1000000, "endTime": 2000000,
    "stages": [
        {"stageID": 1, "startTime": 100000, "displayName": "One", "goals": [
            {"goalID": 1, "stat": "event_kill_animal", "amount": 10, "rewardPoints": 30, "eventXP": 5},
            {"goalID": 2, "stat": "event_collect_food", "amount": 100, "rewardPoints": 20, "eventXP": 7, "expiryTime": 200000},
            {"goalID": 3, "stat": "event_star_count", "amount": 2, "rewardPoints": 60, "requirements": ["EVENT_PASS"]},
            {"goalID": 4, "stat": "event_complete_all_goals", "rewardPoints": 50}]},
        {"stageID": 2, "startTime": 300000, "goals": [
            {"goalID": 5, "stat": "event_kill_animal", "amount": 1, "rewardPoints": 1}]}],
    "eventXPModifiers": [{"modifierID": 1, "stat": "event_kill_animal", "amount": 4, "eventXP": 100}],
    "rewards": [
        {"trackRewardID": 1, "pointsNeeded": 30, "rewardItems": [{"key": "GOLD", "amount": 5, "level": 0}]},
        {"trackRewardID": 2, "pointsNeeded": 30, "rewardItems": [{"key": "GOLD", "amount": 6, "level": 0}], "requirements": ["EVENT_PASS"]},
        {"trackRewardID": 3, "pointsNeeded": 500, "rewardItems": [{"key": "GOLD", "amount": 7, "level": 0}]}]})";

struct EventDataTest : testing::Test {
    static std::shared_ptr<const EventConfig> Read(const std::string& event) {
        return EventConfig::GetByServer(Util::JsonDeserialize(event));
    }
    void Report(TagEnum stat, int32_t amount) { data.UpdateEventProgress(stat, amount); }
    // Searches all stages, since goal ids are unique across the event's JSON. The result refers
    // into data, and an unknown id throws, which fails the test instead of checking some other
    // goal.
    const EventGoalData& Goal(int32_t id) const {
        for (const EventStageData& stage : data.StageProgress)
            for (const EventGoalData& goal : stage.GoalProgress)
                if (goal.GoalId == id) return goal;
        throw std::out_of_range("no such goal");
    }

    // The clock below reads this at each call, so assigning it moves time for data at once. 150
    // lies after the start, before goal 2 expires at 200 and before stage 2 opens at 300. It is
    // declared above data because members are initialised in that order, and the constructor may
    // already ask for the time.
    int64_t now = 150;
    EventData data{Read(EVENT), [this] { return FromEpochMilliseconds(now * 1000); }};
};

TEST_F(EventDataTest, GoalsCountWhileTheirStageIsOpen) {
    // One second before the active start, so the ten animals are lost and not kept for later.
    now = 99;
    Report(TagEnum::event_kill_animal, 10);
    EXPECT_EQ(Goal(1).GetProgress(), 0);
    now = 150;
    // Twelve animals pass goal 1's ten and make three full fours for the modifier. Goal 5 counts
    // the same stat, but its stage is still closed.
    Report(TagEnum::event_kill_animal, 12);
    EXPECT_TRUE(Goal(1).IsComplete);
    EXPECT_EQ(Goal(5).GetProgress(), 0);
    EXPECT_EQ(data.RewardPoints.amount, 30);
    EXPECT_EQ(data.EventXp.amount, 5 + 3 * 100) << "the modifier pays for each four animals";
    // The twelve were used up in full, so these three only wait as a remainder; the single animal
    // reported next makes the fourth and pays another 100.
    Report(TagEnum::event_kill_animal, 3);
    EXPECT_EQ(data.RewardPoints.amount, 30) << "a goal is reached once";
    EXPECT_EQ(data.EventXp.amount, 305);
    Report(TagEnum::event_kill_animal, 1);
    EXPECT_EQ(data.EventXp.amount, 405);
    // The end is exclusive: second 1000 already belongs to the summary. Goal 5's stage has been
    // open by its start time since 300, yet it gets nothing.
    now = 1000;
    Report(TagEnum::event_kill_animal, 10);
    EXPECT_EQ(Goal(5).GetProgress(), 0);
}

TEST_F(EventDataTest, AGoalCanBeMissed) {
    Report(TagEnum::event_collect_food, 99);
    // Goal 2 expires at 200, so the hundredth piece of food comes too late. The 99 stay visible,
    // but the goal can no longer be completed.
    now = 201;
    Report(TagEnum::event_collect_food, 1);
    EXPECT_EQ(Goal(2).GetProgress(), 99);
    EXPECT_FALSE(Goal(2).IsComplete);
    EXPECT_TRUE(data.StageProgress[0].HasExpiredIncompleteGoals());
}

TEST_F(EventDataTest, GoalsOfThePassWaitForIt) {
    // The amount of two is reached, but goal 3 requires the pass. Its 60 points are held back and
    // reported by GetEventPassRP until the token arrives, which completes the goal without a
    // further report.
    Report(TagEnum::event_star_count, 3);
    EXPECT_FALSE(Goal(3).IsComplete);
    EXPECT_EQ(data.GetEventPassRP(), 60);
    data.AddRequirementToken(EventRequirement::EVENT_PASS);
    EXPECT_TRUE(Goal(3).IsComplete);
    EXPECT_EQ(data.GetEventPassRP(), 0);
    EXPECT_EQ(data.RewardPoints.amount, 60);
    Report(TagEnum::event_star_count, 1);
    EXPECT_EQ(data.RewardPoints.amount, 60);
}

// The pass is still sold while the results are shown.
TEST_F(EventDataTest, AfterTheEndThePassBringsPointsButNoRank) {
    // The stars have to be counted while the event still runs; at 1000 only the token is added,
    // and that alone releases the 60 points.
    Report(TagEnum::event_star_count, 3);
    const int32_t xp = data.EventXp.amount;
    now = 1000;
    data.AddRequirementToken(EventRequirement::EVENT_PASS);
    EXPECT_EQ(data.RewardPoints.amount, 60);
    EXPECT_EQ(data.EventXp.amount, xp);
}

TEST_F(EventDataTest, AStageIsCompleteWithItsLastGoal) {
    // Goal 3 requires the pass, so without this token the stage could not be finished.
    data.AddRequirementToken(EventRequirement::EVENT_PASS);
    Report(TagEnum::event_kill_animal, 10);
    Report(TagEnum::event_collect_food, 100);
    EXPECT_FALSE(data.IsRewardEarned(EventRewardSource::STAGE, 1));
    // This completes goal 3, the last one that counts a stat, and with it goal 4, which waits for
    // the others. The points add up to 30 + 20 + 60 + 50 = 160.
    Report(TagEnum::event_star_count, 2);
    EXPECT_TRUE(Goal(4).IsComplete);
    EXPECT_TRUE(data.IsRewardEarned(EventRewardSource::STAGE, 1));
    EXPECT_EQ(data.RewardPoints.amount, 160);
}

TEST_F(EventDataTest, TheTracksSecondRowIsEarnedWithoutThePassAndClaimedWithIt) {
    // Goal 1 brings exactly 30 points, the threshold of rows 1 and 2; row 3 needs 500. Row 2
    // requires the pass, so until then it is counted among the pass rewards and not among those
    // that can be claimed.
    Report(TagEnum::event_kill_animal, 10);
    EXPECT_TRUE(data.IsRewardEarned(EventRewardSource::REWARD_TRACK, 2));
    EXPECT_FALSE(data.IsRewardEarned(EventRewardSource::REWARD_TRACK, 3));
    EXPECT_EQ(data.GetNumUnclaimedRewards(EventRewardSource::REWARD_TRACK), 1);
    EXPECT_EQ(data.GetNumUnclaimedEventPassRewards(), 1);
    data.AddRequirementToken(EventRequirement::EVENT_PASS);
    EXPECT_EQ(data.GetNumUnclaimedRewards(EventRewardSource::REWARD_TRACK), 2);
    EXPECT_EQ(data.GetNumUnclaimedEventPassRewards(), 0);
}

TEST_F(EventDataTest, ItsRecordBringsItBack) {
    // Leaves state of every kind to carry over: a completed goal, one animal left over from the
    // modifier's fours (13 = 3 * 4 + 1), an earned reward and a goal that is half done.
    Report(TagEnum::event_kill_animal, 13);
    Report(TagEnum::event_star_count, 1);
    EventData copy(Read(EVENT), [this] { return FromEpochMilliseconds(now * 1000); });
    // The id is written into the record, and a record with a different id, as the one loaded last,
    // clears the progress.
    data.EventId = "fair";
    copy.LoadData(data.GetSaveObject());
    EXPECT_EQ(ToText(copy), ToText(data));
    copy.LoadData(Util::JsonDeserialize(R"({"eventID": "next"})"));
    EXPECT_EQ(copy.EventXp.amount, 0) << "another event begins anew";
    EXPECT_THAT(copy.EarnedRewards, IsEmpty());
}

// The server may not have heard yet of what was counted here.
TEST_F(EventDataTest, AnOldRecordTakesNothingBack) {
    // Taken before anything is reported, so it knows of no progress, no pass and no reward.
    const JsonValue old = data.GetSaveObject();
    data.AddRequirementToken(EventRequirement::EVENT_PASS);
    Report(TagEnum::event_kill_animal, 10);
    Report(TagEnum::event_collect_food, 100);
    Report(TagEnum::event_star_count, 2);
    // The first load keeps what was counted since the record before it. Goal 4 is the hard case:
    // it has no progress number to compare, so its completion has to be remembered in another way.
    data.LoadData(old);
    EXPECT_TRUE(Goal(1).IsComplete);
    EXPECT_EQ(Goal(1).GetProgress(), 10);
    EXPECT_TRUE(Goal(4).IsComplete) << "it counts no amount of its own";
    EXPECT_TRUE(data.RequirementTokens.contains(EventRequirement::EVENT_PASS));
    EXPECT_TRUE(data.IsRewardEarned(EventRewardSource::STAGE, 1));

    data.LoadData(old);  // it has heard of all by now, and decides otherwise
    EXPECT_FALSE(Goal(4).IsComplete);
    EXPECT_FALSE(data.IsRewardEarned(EventRewardSource::STAGE, 1)) << "its claim would be refused";
}

// Counts the calls for each goal, so that a goal completed once by a report and again by a loaded
// record would show up as 2.
struct Announcements final : EventListener {
    std::map<int32_t, int> times;  // by goal
    void OnStageGoalComplete(const EventGoalData& goal, const EventStageData&) override { ++times[goal.GoalId]; }
};

// Progress reaches the server with the next save, and its records are a little old when they arrive.
TEST_F(EventDataTest, ClientAndServerAgreeInTheEndAndAnnounceEachGoalOnce) {
    constexpr TagEnum STATS[] = {TagEnum::event_kill_animal, TagEnum::event_collect_food, TagEnum::event_star_count};
    const EventData::Clock clock = [this] { return FromEpochMilliseconds(now * 1000); };
    for (uint32_t seed = 0; seed < 100; ++seed) {
        SCOPED_TRACE(seed);
        // The standard fixes the numbers this generator yields for a seed, and the code takes them
        // with a plain remainder, so a seed named in a failure gives the same run again on every
        // platform.
        std::mt19937 random(seed);
        Announcements heard;
        // Only the client gets the listener. It is declared after heard and so destroyed before
        // it.
        EventData client(Read(EVENT), clock, &heard), server(Read(EVENT), clock);
        std::map<TagEnum, int32_t> unsaved;
        JsonValue record = server.GetSaveObject();
        for (now = 100; now < 800; ++now) {
            // Reports stop at 700 while time runs on to 800. The save at 700 brings the server the
            // last of them, and the records taken at 720, 750 and 780 reach the client two seconds
            // later each, which lets both sides settle before they are compared.
            if (now < 700 && random() % 4 == 0) {
                const TagEnum stat = STATS[random() % std::size(STATS)];
                client.UpdateEventProgress(stat, 3);
                unsaved[stat] += 3;
            }
            if (now == 400)
                for (EventData* each : {&client, &server}) each->AddRequirementToken(EventRequirement::EVENT_PASS);
            // The server counts by the time of the save, not of the deed. An animal of second 299
            // arrives at 301, when stage 2 is open, so goal 5 may count there and not on the
            // client, which then learns of it from a record. The exchange empties unsaved, so
            // nothing is sent twice.
            if (now % 7 == 0)
                for (const auto& [stat, amount] : std::exchange(unsaved, {})) server.UpdateEventProgress(stat, amount);
            // Stands after the save, so in a second that has both, such as 210, the record already
            // includes it.
            if (now % 30 == 0) record = server.GetSaveObject();
            if (now % 30 == 2) client.LoadData(record);
        }
        EXPECT_EQ(client.EventXp.amount, server.EventXp.amount);
        EXPECT_EQ(client.RewardPoints.amount, server.RewardPoints.amount);
        EXPECT_EQ(client.EarnedRewards.size(), server.EarnedRewards.size());
        for (const auto& [goal, times] : heard.times) EXPECT_EQ(times, 1) << "goal " << goal;
    }
}

TEST_F(EventDataTest, AChangedEventKeepsProgress) {
    Report(TagEnum::event_kill_animal, 9);
    std::string changed = EVENT;
    // Finds the first match, which is goal 1; the amount of goal 2 begins with the same 12
    // characters but comes later. The goal keeps its id and stat, so its 9 still count: 9 + 10 is
    // one short of the new 20.
    changed.replace(changed.find("\"amount\": 10"), 12, "\"amount\": 20");
    data.ReinitConfigs(Read(changed));
    EXPECT_EQ(Goal(1).GetProgress(), 9);
    Report(TagEnum::event_kill_animal, 10);
    EXPECT_FALSE(Goal(1).IsComplete);
    Report(TagEnum::event_kill_animal, 1);
    EXPECT_TRUE(Goal(1).IsComplete);
}

TEST_F(EventDataTest, AGoalThatAnUpdateHasReplacedBeginsAnew) {
    Report(TagEnum::event_kill_animal, 10);
    Report(TagEnum::event_collect_food, 99);
    std::string changed = EVENT;
    // Only the first mention of each stat changes, which is in goals 1 and 2. Their ids stay, so
    // the saved progress still finds them, but under another stat.
    for (const std::string stat : {"event_kill_animal", "event_collect_food"})
        changed.replace(changed.find(stat), stat.size(), "event_collect_gold");
    EventData updated(Read(changed), [this] { return FromEpochMilliseconds(now * 1000); });
    updated.LoadData(data.GetSaveObject());
    // A reference, so the last check sees what the update below adds. The 99 pieces of food aren't
    // taken for gold, and goal 2 needs the full 100 again.
    const auto& goals = updated.StageProgress[0].GoalProgress;
    EXPECT_TRUE(goals[0].IsComplete) << "what was reached stays";
    EXPECT_EQ(goals[1].GetProgress(), 0);
    updated.UpdateEventProgress(TagEnum::event_collect_gold, 100);
    EXPECT_TRUE(goals[1].IsComplete);
}

TEST(EventBoardsTest, ABracketReachesToTheNextOne) {
    // The brackets come unsorted and with two that must be dropped: rank 0 doesn't exist, and the
    // one at 20 has no rewards. Had it stayed, the label of the third would be 11-19 instead of
    // 11+.
    const auto boards = EventLeaderboardConfig::GetByServer(Util::JsonDeserialize(R"({"globalBrackets": [
        {"minRank": 11, "rewardItems": [{"key": "GOLD", "amount": 11, "level": 0}]},
        {"minRank": 1, "rewardItems": [{"key": "GOLD", "amount": 1, "level": 0}]},
        {"minRank": 2, "rewardItems": [{"key": "GOLD", "amount": 2, "level": 0}]},
        {"minRank": 0, "rewardItems": [{"key": "GOLD", "amount": 99, "level": 0}]}, {"minRank": 20}]})"));
    const auto& brackets = boards.globalLeaderboardRewards;
    EXPECT_THAT(EventLeagueRewardWinController::GetBracketLabels(brackets), ElementsAre("1", "2-10", "11+"));
    const auto amountAt = [&](int32_t rank) {
        // Null when no bracket covers the rank, as for rank 0. Rank 10 still belongs to the
        // bracket from 2, and the last bracket has no upper end.
        const auto* items = EventLeaderboardConfig::FindRewards(brackets, rank);
        return items ? items->front().amount : 0;
    };
    EXPECT_EQ(amountAt(0), 0);
    EXPECT_EQ(amountAt(1), 1);
    EXPECT_EQ(amountAt(10), 2);
    EXPECT_EQ(amountAt(500), 11);
    EXPECT_FALSE(boards.IsGroupLeaderboardEnabled());
}

TEST(EventTrackTest, EveryThresholdHasAPosition) {
    // 5 is the largest step that meets 10, 25 and 40. The odd thresholds share only the step 1,
    // which would take 99991 positions, so 0 says that there is no even spacing, as it does for an
    // empty track.
    const std::vector<int32_t> tens{10, 25, 40}, odd{7, 1000, 99991}, none;
    EXPECT_EQ(EventTrackPage::GetSpacing(tens), 5);
    EXPECT_EQ(EventTrackPage::GetSpacing(odd), 0) << "too many";
    EXPECT_EQ(EventTrackPage::GetSpacing(none), 0);
}

}  // namespace
}  // namespace game
