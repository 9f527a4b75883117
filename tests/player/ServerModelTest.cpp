/*
 * Feeds server replies into the ServerModel that belongs to the home player and checks what is
 * taken, kept or refused. Replies can cross with local changes, so currencies, jobs and passes
 * each have their own rule for when a received value may replace the present one. Several parts
 * arrive as JSON text inside the JSON, and damaged text must leave the former state alone.
 */
#include "config/settings/AllianceSettings.h"
#include "config/settings/CitySettings.h"
#include "liveops/events/passes/DailyLoginBonusData.h"
#include "player/PlayerFixture.h"

namespace game {
namespace {

using testing::Contains;
using testing::HasSubstr;
using Job = CitizenLedgerInfo::TargetType;

struct ServerModelTest : PlayerTest {
    // Refers to the model inside pm, so what it receives also shows in the player's totals.
    ServerModel& sm = pm.sm;
    void Receive(std::string_view reply) { sm.LoadServerModelData(ReadJson(reply), true); }
};

TEST_F(ServerModelTest, OneServerValueIsDroppedAfterALocalChange) {
    const auto fragments = [this] { return pm.GetTotalStat(TagEnum::MYSTERIOUS_FRAGMENT); };
    // A currency is known by its place in the list: the third value is the fragments.
    Receive(R"({"currency":[1,2,50,4,5,6,7,8,9,10]})");
    EXPECT_EQ(fragments(), 50);
    EXPECT_EQ(sm.GetCurrency(TagEnum::RUBIES), 0) << "alliances have no currency here";
    sm.SimSub(TagEnum::MYSTERIOUS_FRAGMENT, 5);
    sm.SimSub(TagEnum::MYSTERIOUS_FRAGMENT, 5);
    // This reply may have been made before the two subtractions, so its 50 is ignored and 50 - 5 -
    // 5 = 40 stays. One reply is dropped, not one for each change, so the 41 that follows is
    // taken.
    Receive(R"({"currency":[0,0,50]})");
    EXPECT_EQ(fragments(), 40);
    Receive(R"({"currency":[0,0,41]})");
    EXPECT_EQ(fragments(), 41);
    Receive(R"({"currency":"none"})");
    EXPECT_EQ(fragments(), 41);
    // Gold isn't a currency of this model, and subtracting it must not create an entry.
    sm.SimSub(TagEnum::GOLD, 5);
    EXPECT_EQ(sm.GetCurrencyInfo(TagEnum::GOLD), nullptr);
}

TEST_F(ServerModelTest, RubiesHaveACapAndWarLootNeedsRoom) {
    GlobalVars::EnableAllianceCurrency = true;
    GlobalVars::RUBIES_HARD_CAP = 100;
    Receive(R"({"currency":[80,50]})");
    pm.m_stats.Set(TagEnum::RUBIES, 100);  // the room that they have
    // With 80 of 100 there is room for 20 of the 50. The other 30 remain pending.
    EXPECT_EQ(sm.SimAddWarLoot(TagEnum::RUBIES, 50), 20);
    EXPECT_EQ(sm.GetCurrency(TagEnum::RUBIES), 100);
    EXPECT_EQ(sm.GetCurrencyPending(TagEnum::RUBIES), 30);
    // At the cap a plain addition has no effect.
    sm.SimAdd(TagEnum::RUBIES, 5);
    EXPECT_EQ(sm.GetCurrency(TagEnum::RUBIES), 100);
    EXPECT_EQ(sm.SimAddWarLoot(TagEnum::GOLD, 50), 0);
}

TEST_F(ServerModelTest, RunningJobsAreNotReplacedByReplies) {
    // The type may come as a name or as a number in text: "3" is read as mine.
    Receive(
        R"({"ledger":"[{\"type\":\"hunt\",\"target\":7,\"citizens\":2},{\"type\":\"3\",\"target\":8,\"citizens\":1}]"})");
    EXPECT_EQ(sm.GetCitizenUsed(Job::hunt, 7), 2);
    EXPECT_EQ(sm.GetCitizenUsed(Job::mine, 8), 1);
    // A second start of the same job is logged and leaves the 2 assigned citizens as they were,
    // not 5 or 7.
    sm.StartCitizenTask(Job::hunt, 7, 5);
    EXPECT_THAT(lines, Contains(HasSubstr("already in the ledger! target=hunt id=7 numCit=5 assigned=2")));
    // An empty ledger would end the job if replies replaced what is running.
    Receive(R"({"ledger":"[]"})");
    EXPECT_EQ(sm.GetCitizenUsed(Job::hunt, 7), 2);
    // Both jobs have to be stopped first, so that the next ledger is read at all.
    sm.StopCitizenTask(Job::hunt, 7);
    sm.StopCitizenTask(Job::mine, 8);
    Receive(R"({"ledger":"[{\"type\":\"dance\"}]"})");
    // The unknown type and the two absent values are reported together in one message.
    EXPECT_THAT(lines, Contains(HasSubstr("Missing type value! Missing target value! Missing citizens value!")));
}

TEST_F(ServerModelTest, TacticsMoveBetweenStrongholdAndTray) {
    // The number after the "!" is the level: there is one tactic of level 1 and two of level 3.
    sm.ProcessTroopTacticLevelCount("soldier!1", TagEnum::soldier, 1);
    EXPECT_EQ(sm.ProcessTroopTacticLevelCount("soldier!3", TagEnum::soldier, 2), 3);
    // Each request moves one tactic to the tray and returns its level, the lowest first. After
    // three requests nothing is left to move, and the fourth still answers with 3.
    EXPECT_EQ(sm.ProcessTroopTacticsRequest(TagEnum::soldier, true), 1);
    EXPECT_EQ(sm.ProcessTroopTacticsRequest(TagEnum::soldier, true), 3);
    EXPECT_EQ(sm.ProcessTroopTacticsRequest(TagEnum::soldier, true), 3);
    EXPECT_EQ(sm.ProcessTroopTacticsRequest(TagEnum::soldier, true), 3) << "all are there: nothing moves";
    EXPECT_EQ(sm.GetTroopTacticLevels()[1].activeCount, 2);

    bool previouslyDeployed = false;
    // The second parameter is written by the call: it tells whether this troop had been deployed
    // before.
    sm.ProcessTroopTacticsDeployRequest(TagEnum::soldier, previouslyDeployed, 1);
    EXPECT_FALSE(previouslyDeployed);
    sm.ProcessTroopTacticsDeployRequest(TagEnum::soldier, previouslyDeployed, 1);
    EXPECT_TRUE(previouslyDeployed);

    // The tray from the server replaces the active counts. Level 1 isn't named and drops to 0,
    // level 3 goes from 2 to 1, and the archers, not seen before, are added.
    sm.LoadStrongholdTroopSpells(ReadJson(
        R"({"inTrayTroopTactics":[{"tacticName":"soldier!3","tacticCount":1},{"tacticName":"archer!2","tacticCount":4}]})"));
    EXPECT_EQ(sm.GetTroopTacticLevels()[0].activeCount, 0);
    EXPECT_EQ(sm.GetTroopTacticLevels()[1].activeCount, 1);
    EXPECT_EQ(sm.GetTroopSpellsTotalCount(TagEnum::archer), 4);
}

TEST_F(ServerModelTest, CoalitionsComeInTwoForms) {
    Receive(R"({"activeCoalitions":{"0":{"coalitionName":"soldier","coalitionLevel":2}},"maxActiveCoalitions":3})");
    EXPECT_EQ(sm.GetActiveCoalitionsAndLevels()[TagEnum::soldier], 2);
    EXPECT_EQ(sm.GetMaxActiveCoalitions(), 3);
    // Neither the broken text nor the empty map removes the coalition received before.
    Receive(R"({"user_coalitions":"{broken","activeCoalitions":{}})");
    EXPECT_EQ(sm.GetActiveCoalitions().size(), 1u);
}

TEST_F(ServerModelTest, TreasurePassesAreReplacedOrUpdated) {
    Receive(R"({"daily_login_bonuses":"[{\"id\":\"old\"}]"})");
    // A normal reply replaces the passes, so "old" is gone afterwards.
    Receive(R"({"daily_login_bonuses":"[{\"id\":\"a\",\"priority\":5,\"nextClaimTime\":9000},)"
            R"({\"id\":\"b\",\"priority\":2,\"nextClaimTime\":\"8000\",\"claimedDays\":[true,false]}]"})");
    EXPECT_EQ(sm.GetDailyLoginBonusIds(), (std::vector<std::string>{"a", "b"}));
    // A lower number means a higher priority: 2 goes before 5.
    EXPECT_EQ(sm.GetHighestPriorityDailyLoginBonus()->id, "b");
    // Comes from the pass with the highest priority, b. Its time is in milliseconds and may be
    // given as text.
    EXPECT_EQ(sm.GetDailyLoginBonusNextClaimTime(), FromEpochMilliseconds(8000));

    // With true the passes are updated instead: a stays, b changes its priority and c is added
    // with a message, which makes three.
    sm.LoadAllDailyLoginBonusData(
        ReadJson(R"({"daily_login_bonuses":"[{\"id\":\"b\",\"priority\":9},{\"id\":\"c\"}]"})"), true);
    EXPECT_EQ(sm.GetNumDailyLoginBonuses(), 3);
    EXPECT_EQ(sm.GetDailyLoginBonus("b")->claimedDays.size(), 2u) << "what isn't told stays";
    EXPECT_THAT(lines, Contains(HasSubstr("Could not find daily login bonus with id c")));
    sm.ClearDailyLoginBonuses();
    // Without a pass the answer is a time before the epoch.
    EXPECT_LT(sm.GetDailyLoginBonusNextClaimTime(), FromEpochMilliseconds(0));
}

TEST_F(ServerModelTest, WhatOthersReadComesOnlyInItsOwnForm) {
    // An empty skill list, a text that isn't JSON and VIP data in one reply: none of them may stop
    // the load or invent an event pass.
    Receive(R"({"university":"{\"researchedSkills\":[]}","expeditions":"nonsense","userVIPData":{"points":3}})");
    EXPECT_EQ(pm.GetMasteryData().Count(), 0);
    EXPECT_FALSE(pm.HasPurchasedEventPass());
    // The pass counts as bought once its token is in the list. Clearing the event takes that away
    // again.
    sm.LoadEventData(ReadJson(R"({"requirementTokens":["EVENT_PASS"],"eventXP":12})"));
    EXPECT_TRUE(pm.HasPurchasedEventPass());
    EXPECT_EQ(pm.GetEventXP(), 12);
    pm.ClearEventAndProgress();
    EXPECT_FALSE(pm.HasPurchasedEventPass());
}

}  // namespace
}  // namespace game
