/*
 * Fights whole battles around one town hall and checks how a session starts, scores, charges for
 * what is used, ends and returns home. A test adds its buildings and tray first, then calls Begin,
 * acts through drops, taps or casts, and lets simulated time pass with Run, Step or RunUntil.
 * Several tests then play the battle back and compare it with its record. Battle and player are
 * reached through statics such as BattleMgr and Main::pm(), so what one loop round changes there
 * has to be reset or undone before the next.
 */
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopDrop.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ReplaySettings.h"
#include "config/tags/Tag.h"
#include "fights/FightFixture.h"
#include "services/devtools/ReplayTester.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

class SessionTest : public FightTest {
  protected:
    SessionTest() { Add(TagEnum::town_hall, {0, 0}, 3); }
    static bool IsOver() { return BattleMgr::IsFinishingBattle(); }
    // The player has this tactic and nothing else, and the countdown is over.
    bool BeginWithOnly(TagEnum tactic) {
        // Troops in the tray or tactics left from an earlier loop round would give the player
        // something more to use, and the battle would not end with this one tactic. The reset
        // therefore comes before GiveTactic.
        tray = {};
        Main::pm()->ResetSpells();
        GiveTactic(tactic);
        if (!Begin()) return false;
        // Starts the battle at once, so that its timer does not wait for the countdown or for a
        // first drop.
        BattleMgr::SignalBattleStart(BattleMgr::BattleStartReason::Timer);
        return true;
    }
    // The damage is far above what a building here can bear, and the player is passed as the one
    // who deals it, so one call takes a building down and moves the score.
    static void Raze(EntityController& building) { building.ApplyAttackDamage(1e7f, Main::pm()); }
};

TEST_F(SessionTest, SoldiersRazeACityAndTheReplayAgrees) {
    Add(TagEnum::food_storage, {6, 0}, 5, R"({"statsHelper":{"FOOD":10000}})");
    Add(TagEnum::house, {0, 6});
    for (const float y : {-0.5f, 0.5f}) Add(TagEnum::wall, {-5.5f, y});
    ASSERT_TRUE(Begin());
    // Of the 10000 stored, the attacker is offered 16 percent: 1600. The looted food below must
    // reach the same number once all is razed.
    EXPECT_EQ(BattleMgr::GetResource(TagEnum::FOOD), 1600);
    Drop(TagEnum::soldier, {-10, 0}, 2, 20);
    ASSERT_TRUE(RunUntil(IsOver));
    EXPECT_EQ(BattleMgr::GetDamagePercent(), 100);
    EXPECT_EQ(BattleMgr::GetVictoryCount(), 5);
    EXPECT_EQ(Main::pm()->GetFoodLooted(), 1600);
    EXPECT_EQ(CompareWithReplay(), "");
    // Asked a second time because the replay has run in between: it must leave the same five
    // stars.
    EXPECT_EQ(BattleMgr::GetVictoryCount(), 5);
}

TEST_F(SessionTest, TheCountdownStartsABattleAndTheClockEndsIt) {
    ASSERT_TRUE(Begin());
    BattleMgr::isSearching = true;
    Tap(TagEnum::soldier, {0, 0});
    // The two runs enclose the end of the countdown: after 29 seconds it is still going, after
    // 30.3 the battle has begun. The soldier stays in the tray because the tap fell on the town
    // hall.
    Run(29);
    EXPECT_FALSE(BattleMgr::IsBattleRaging()) << "a tap in the zone starts nothing";
    EXPECT_EQ(TroopMgr::GetTroopCount(TagEnum::soldier), 1);
    Run(1.3);
    EXPECT_TRUE(BattleMgr::IsBattleRaging());
    ASSERT_TRUE(RunUntil(IsOver));
    // The timer counts up, so a battle ended by the clock stands at about 180 seconds.
    EXPECT_NEAR(BattleMgr::GetBattleTimer(), 180, 0.3);
}

TEST_F(SessionTest, TheLastUnitsDeathEndsTheBattleAndTheFirstAgeHasNoTimeLimit) {
    Main::pm()->attribs.Set(PlayerModel::ATTRIB_AGE, "1");
    ASSERT_TRUE(Begin());
    BattleMgr::SignalBattleStart(BattleMgr::BattleStartReason::Timer);
    // RunUntil gives false when its time passes first. 200 seconds are more than the 180 that end
    // a battle in the test above.
    EXPECT_FALSE(RunUntil(IsOver, 200));
    Tap(TagEnum::soldier, {-20, 0});
    Run(1);
    ASSERT_FALSE(IsOver());
    // Takes more health than the soldier has. With nobody left to fight, the end must come within
    // 2 seconds and bring no star.
    Find(TagEnum::soldier)->UpdateHealth(-1e6f);
    EXPECT_TRUE(RunUntil(IsOver, 2));
    EXPECT_EQ(BattleMgr::GetVictoryCount(), 0);
}

TEST_F(SessionTest, TheLastTacticTakesEffectBeforeTheBattleEnds) {
    const TagEnum militia = Tag::GetTagFromString("event_summon_soldier_army_level_1");
    for (const TagEnum tactic : {TagEnum::trade_sabotage, TagEnum::offensive_missile, militia}) {
        SCOPED_TRACE(ToText(tactic));
        ASSERT_TRUE(BeginWithOnly(tactic));
        // The missile cast takes no place, while the others are tapped onto one. The militia needs
        // open ground, hence 12 to the side of the town hall.
        if (tactic == TagEnum::offensive_missile)
            Main::CastMissileSpell(tactic);
        else
            Tap(tactic, tactic == militia ? engine::Vector3{-12, 0} : engine::Vector3{});
        // Of the militia everybody dies at once, yet the next one enters.
        int entered = 0;
        // The condition also acts: at each check it kills and counts whoever is alive. The twelve
        // enter over time, so a battle that ended when the field was empty for a moment would give
        // a smaller count.
        ASSERT_TRUE(RunUntil([&] {
            for (const Main::EntityRef& unit : TagQuery::AllAlive(TagEnum::player_troop))
                unit->UpdateHealth(-1e6f), ++entered;
            return IsOver();
        }));
        EXPECT_EQ(entered, tactic == militia ? 12 : 0);
        const EntityController& hall = *Find(TagEnum::town_hall);
        EXPECT_EQ(hall.GetHealth() < hall.GetMaxHealth(), tactic != militia);
        // Far below the 180 seconds of the clock, so it was the spent tactic that ended the
        // battle.
        EXPECT_LT(BattleMgr::GetBattleTimer(), 8);
        EXPECT_EQ(BattleMgr::GetSpellUsed(tactic), 1) << "a volley is one tactic";
        // The militia died by the test's own hand and not by anything in the battle, so a replay
        // would not see the same deaths.
        if (tactic == militia) continue;
        EXPECT_EQ(CompareWithReplay(), "");
        EXPECT_EQ(BattleMgr::GetSpellUsed(tactic), 1);
    }
}

TEST_F(SessionTest, WhatIsUsedAtTheLastMomentStillTakesEffect) {
    for (const TagEnum tactic : {TagEnum::trade_sabotage, TagEnum::offensive_missile}) {
        SCOPED_TRACE(ToText(tactic));
        ASSERT_TRUE(BeginWithOnly(tactic));
        // Leaves 0.3 seconds on the clock. The cast is still in time, as the next check makes
        // sure, but its effect may come after the time is up, and the battle has to wait for it.
        Run(BattleMgr::GetBattleDuration() - 0.3);
        ASSERT_FALSE(IsOver());
        tactic == TagEnum::offensive_missile ? Main::CastMissileSpell(tactic) : Tap(tactic, {0, 0});
        ASSERT_TRUE(RunUntil(IsOver, 6));
        EXPECT_EQ(BattleMgr::GetSpellUsed(tactic), 1);
        const EntityController& hall = *Find(TagEnum::town_hall);
        EXPECT_LT(hall.GetHealth(), hall.GetMaxHealth());
        EXPECT_EQ(CompareWithReplay(), "");
    }
}

TEST_F(SessionTest, StarsComeByDamageTownHallAndSpeed) {
    using Stars = std::vector<TagEnum>;
    // Eight houses in a row from x = -12 to x = 9, so that the damage climbs in small steps past
    // 50 and 75 percent.
    for (int i = 0; i < 8; ++i) Add(TagEnum::house, {static_cast<float>(3 * i - 12), 8});
    Add(TagEnum::caravan, {0, -8});
    // One round razes the city at once, the other after more than 90 seconds, which is too late
    // for the star for speed.
    for (const double wait : {0, 91}) {
        ASSERT_TRUE(Begin());
        BattleMgr::SignalBattleStart(BattleMgr::BattleStartReason::Timer);
        Run(wait + 0.2);
        for (const Main::EntityRef& building : TagQuery::AllAlive(TagEnum::building)) {
            Raze(*building);
            const int percent = BattleMgr::GetDamagePercent();
            const Stars& stars = BattleMgr::GetVictoryMessages();
            // A count is compared with a condition, so it must be 0 before the mark and exactly 1
            // after it; a star given twice fails as well.
            EXPECT_EQ(std::ranges::count(stars, TagEnum::victory_50), percent >= 50) << percent;
            EXPECT_EQ(std::ranges::count(stars, TagEnum::victory_75), percent >= 75) << percent;
            EXPECT_EQ(std::ranges::count(stars, TagEnum::victory_civic), Find(TagEnum::town_hall)->IsDead());
        }
        EXPECT_EQ(BattleMgr::GetDamagePercent(), 100);
        // Two stars for damage, one for the town hall and others make five; the slow round lacks
        // one: 4.
        EXPECT_EQ(BattleMgr::GetVictoryCount(), wait > 90 ? 4 : 5);
    }
}

TEST_F(SessionTest, FarmsOfferHalfAndAnOlderAttackerGetsLess) {
    Add(TagEnum::food_mine, {-6, 0}, 8, R"({"harvestHelper":{"m_storedResources":1000}})");
    ASSERT_TRUE(Begin());
    EXPECT_EQ(BattleMgr::GetResource(TagEnum::FOOD), 500);
    GoHome();
    Main::pm()->attribs.Set(PlayerModel::ATTRIB_AGE, "5");
    ASSERT_TRUE(Begin());
    // The attacker's age of 5 is 2 above the town hall's 3, hence the argument. The cast drops the
    // fraction, as the offer is a whole number.
    EXPECT_EQ(BattleMgr::GetResource(TagEnum::FOOD), static_cast<int>(500 * GlobalVars::townhallDeltaCoefficient(2)));
    EXPECT_LT(BattleMgr::GetResource(TagEnum::FOOD), 500);
}

TEST_F(SessionTest, ACastIsRecordedToTenthsAndAVolleyCostsOneTactic) {
    for (const float x : {10.0f, -10.0f}) Add(TagEnum::house, {x, 3});
    GiveTactic(TagEnum::trade_heal);
    GiveTactic(TagEnum::offensive_missile, 2);
    ASSERT_TRUE(Begin());
    Drop(TagEnum::soldier, {-20, 0});
    // 10.25 lies halfway between two tenths and is written as 10.2, while 3.36 becomes 3.4. The
    // replay has to work from these rounded places, so the battle must use them too.
    Tap(TagEnum::trade_heal, {10.25f, 3.36f});
    // Separates the two casts, so that the heal is the first command in the record.
    Step();
    Main::CastMissileSpell(TagEnum::offensive_missile);
    Run(8);
    EXPECT_EQ(Main::pm()->GetSpellCount(TagEnum::offensive_missile), 1);
    const JsonValue& commands = End().record["commands"];
    EXPECT_EQ(commands[0]["posX"].ToText() + " " + commands[0]["posY"].ToText(), "10.2 3.4");
    // A volley leaves one command for each of its three missiles, though it takes only one of the
    // two tactics.
    EXPECT_EQ(std::ranges::count(commands.Items(), "offensive_missile",
                                 [](const JsonValue& command) { return command["spell"].ToText(); }),
              3);
    EXPECT_EQ(CompareWithReplay(), "");
    EXPECT_EQ(Main::pm()->GetSpellCount(TagEnum::offensive_missile), 1) << "watching spends nothing";
}

TEST_F(SessionTest, BetweenRalliesIsAPauseWhateverShortensIt) {
    PlayerModel& player = *Main::pm();
    player.SimAdd(TagEnum::artifactMod_ReducedCooldown_Rally, 80);
    player.SimAdd(TagEnum::TECH_RALLY_COOLDOWN, 6);
    ASSERT_TRUE(Begin());
    Drop(TagEnum::soldier, {-20, 0});
    // One tap a second. If the first is taken at 0, three in fifteen seconds fit a pause of five
    // to seven: with five they fall at 0, 5 and 10. Without a lower limit the large reductions
    // would let more through.
    for (int second = 0; second < 15; ++second) {
        Tap(TagEnum::perpetual_rally, {-18, static_cast<float>(second)});
        Run(1);
    }
    const auto isRally = [](const JsonValue& command) { return command["spell"].ToText() == "perpetual_rally"; };
    EXPECT_EQ(std::ranges::count_if(End().record["commands"].Items(), isRally), 3);
    EXPECT_EQ(CompareWithReplay(), "");
    // Both reductions were added to the player and would stay there, so the same amounts are taken
    // off again.
    player.SimAdd(TagEnum::artifactMod_ReducedCooldown_Rally, -80);
    player.SimAdd(TagEnum::TECH_RALLY_COOLDOWN, -6);
}

TEST_F(SessionTest, ABomberComesBackWithItsDamageAndTwoSortiesSpendOnePlane) {
    Add(TagEnum::fort, {10, 10}, 5);
    tray = {{TagEnum::bomber, 1}};
    ASSERT_TRUE(Begin());
    Tap(TagEnum::bomber, {10, 10});
    Run(1);
    const float wounded = Find(TagEnum::bomber)->GetMaxHealth() - 10;
    Find(TagEnum::bomber)->UpdateHealth(-10);
    // The count is back at 1 when the plane has returned to the tray; only then can the second tap
    // send it out.
    ASSERT_TRUE(RunUntil([] { return TroopMgr::GetTroopCount(TagEnum::bomber) == 1; }, 60));
    Tap(TagEnum::bomber, {10, 10});
    Run(1);
    EXPECT_EQ(Find(TagEnum::bomber)->GetHealth(), wounded);
    // The same plane flew twice, so it is spent once, and its return must not change that.
    EXPECT_EQ(BattleMgr::GetSpentTroops().At(TagEnum::bomber), 1);
    EXPECT_EQ(Main::pm()->battleConsumptionHistory.GetTroopsConsumed().At(TagEnum::bomber), 1) << "after a crash";
}

TEST_F(SessionTest, TwoPlanesThatLeaveTheTrayInOneStepAreBothSpent) {
    tray = {{TagEnum::bomber, 3}};
    ASSERT_TRUE(Begin());
    // No step runs between the taps, so both planes leave together. Counting one per step would
    // give 1 instead of 2.
    for (int i = 0; i < 2; ++i) Tap(TagEnum::bomber, {10, 10});
    Run(1);
    EXPECT_EQ(BattleMgr::GetSpentTroops().At(TagEnum::bomber), 2);
}

TEST_F(SessionTest, RoundsOfBattlesAndReplaysLeaveHomeAsItWasAndCountOnce) {
    // A snapshot of what a raid must not change: the number of lasting objects, the room for food
    // and the gold.
    const auto home = [] {
        return std::tuple(Main::GetPersistentObjectsFromList(Main::GetObjectsInSimulation()).size(),
                          Main::pm()->GetTotalMaxStat(TagEnum::FOOD), Main::pm()->GetTotalStat(TagEnum::GOLD));
    };
    const auto before = home();
    const int32_t stars = Main::pm()->GetLifetimeQuestStat(TagEnum::mp_star_count);
    // Four rounds are won with 30 soldiers; in the fifth a single one gets one second and loses.
    for (int round = 1; round <= 5; ++round) {
        ASSERT_TRUE(Begin());
        Drop(TagEnum::soldier, {-6, 0}, 2, round < 5 ? 30 : 1);
        RunUntil(IsOver, round < 5 ? 100 : 1);
        // Ends the fifth round by force. Where the battle is already over, this further call must
        // not count the result again.
        BattleMgr::FinishBattle(true);
        Drop(TagEnum::soldier, {-6, 0});  // too late: it starts nothing anew
        EXPECT_EQ(CompareWithReplay(), "");
        GoHome();
        EXPECT_EQ(home(), before);
    }
    // Four wins of five stars make 20. Replays run in each round too and must add nothing.
    EXPECT_EQ(Main::pm()->GetLifetimeQuestStat(TagEnum::mp_star_count), stars + 20);
    EXPECT_EQ(Main::pm()->GetLifetimeQuestStat(TagEnum::current_mp_win_streak), 0) << "the last round was lost";
}

TEST_F(SessionTest, ABonusOfFiveGoodsWithRoomForTwoGivesTwo) {
    constexpr TagEnum CIDER = TagEnum::collectible_type1;
    PlayerModel& home = *Main::pm();
    home.SimAdd(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);  // a beginner gets no goods
    const int32_t most = home.GetTotalMaxStat(TagEnum::COLLECTIBLES);
    // Fills the store to two below its limit: with room for 100 and 3 at hand it adds 95, which
    // makes 98.
    home.SimAdd(CIDER, most - 2 - home.GetTotalStat(CIDER));
    ASSERT_EQ(home.GetTotalStat(CIDER), most - 2);
    ASSERT_TRUE(Begin());
    Drop(TagEnum::soldier, {-6, 0}, 2, 30);
    ASSERT_TRUE(RunUntil(IsOver));
    // Five are offered, but 98 + 5 would pass the limit of 100, so only two may arrive.
    BattleSession::GiveBonusCollectible({CIDER, 5});
    GoHome();
    EXPECT_EQ(home.GetTotalStat(CIDER), most);
    home.SimSubtract(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
}

TEST_F(SessionTest, ZonesOfAMapForbidAndAllowDrops) {
    using Result = Util::TroopDropResult;
    Add(TagEnum::full_map_no_troop_zone, {0, 0});
    Add(TagEnum::troop_zone_remover, {15, 15});
    ASSERT_TRUE(Begin());
    // The same spot refuses troops but takes a tactic below: the zone binds troops only. The
    // remover opens the ground around {15, 15}.
    EXPECT_EQ(Util::CanPlaceTroops({-15, -15}), Result::NoTroopZone);
    EXPECT_EQ(Util::CanPlaceTroops({15, 15}), Result::CanPlace);
    EXPECT_EQ(Util::CanPlaceTroops({80, 0}), Result::InvalidLocation);
    EXPECT_EQ(Util::CanCastSpell({-15, -15}), Result::CanPlace);
}

TEST_F(SessionTest, RecordedDrawsServeTheReplayWhateverItsSeed) {
    GlobalVars::ReplayRecordRands = true;
    ASSERT_TRUE(Begin());
    Drop(TagEnum::soldier, {-8, 0}, 1, 5);
    Run(10);
    RecordedBattle battle = End();
    // With another seed, new draws would go another way, so only the recorded ones can lead to the
    // same battle.
    battle.record.Set("m_startingRandomSeed", 999);
    for (const bool isRecorded : {true, false}) {
        GlobalVars::ReplayRecordRands = isRecorded;
        ASSERT_TRUE(StartReplay(battle));
        RunUntil(IsOver);
        // The second round is the counter-proof: without the recorded draws the traces must
        // differ, or the first round would show nothing.
        EXPECT_EQ(battle.trace.FindDifference(*ReplayTester::Trace()).empty(), isRecorded);
    }
}

// The way home from a raid may be cut short by a replay or a friendly battle.
TEST_F(SessionTest, LootThatStillWaitsComesHomeAfterAReplay) {
    ASSERT_TRUE(Begin());
    Drop(TagEnum::soldier, {-8, 0});
    Run(2);
    const RecordedBattle battle = End();
    GoHome();
    BattleConsumptionHistory& raid = Main::pm()->battleConsumptionHistory;
    // Puts the player by hand into the state of someone whose 70 gold is still on the way. Coming
    // home from the replay must deliver it and clear both fields.
    raid.returningFromBattle = true;
    raid.goldLooted = 70;
    ASSERT_TRUE(StartReplay(battle));
    GoHome();
    EXPECT_FALSE(raid.returningFromBattle);
    EXPECT_EQ(raid.goldLooted, 0);
}

TEST_F(SessionTest, TheDeterminismLogHasAColumnForEachId) {
    ASSERT_TRUE(Begin());
    ReplayTester::ResetReplayCalls();
    const std::string first = std::to_string(Main::GetFixedUpdateCount()),
                      second = std::to_string(Main::GetFixedUpdateCount() + 1);
    ReplayTester::RecordPositionHash();
    ReplayTester::RecordReplayCall("b", "one");
    Step();
    ReplayTester::RecordReplayCall("b", "two");
    // The first column has one entry and the second two, so the later rows begin with an empty
    // cell. Each entry takes two rows, its frame and then its value.
    EXPECT_EQ(ReplayTester::GetTable(), "Data ID: position_hash,Data ID: b,\nFrame: " + first + ",Frame: " + first +
                                            ",\n0,one,\n,Frame: " + second + ",\n,two,\n");
}

}  // namespace
}  // namespace game
