/*
 * Runs battles in which generals come out of buildings or stand in the field, and checks when they
 * appear, whom they bring and what their abilities do. A building gets its generals through the
 * JSON state given to Add(), which must happen before the battle begins. Attackers then come near,
 * and StepsUntil() measures the wait. Tests that use Begin() and Drop() can also compare the
 * battle with its replay.
 */
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/tags/Tag.h"
#include "core/io/UtilJson.h"
#include "fights/DuelFixture.h"
#include "presentation/display/IsoBody.h"

namespace game {
namespace {

class GeneralsTest : public DuelTest {
  protected:
    // Writes the general into the state of the building's helper, for example
    // {"generalHelper":{"m_activeGeneral":["general_torvald"]}}. The helper's name has to fit the
    // building, as the pairs in the next test show.
    void Post(TagEnum building, const std::string& helper, TagEnum general) {
        Add(building, {12, 12}, 1, R"({")" + helper + R"(":{"m_activeGeneral":[")" + ToText(general) + R"("]}})");
    }
    static bool IsInvulnerable(const Unit& unit) { return unit->GetTroopHelper()->IsInvulnerable(); }
};

TEST_F(GeneralsTest, APostedGeneralComesOutOnceForGroundTroopsAndFightsAlikeInTheReplay) {
    // Going through text gives a copy that shares nothing with map, so the building posted in the
    // first round is gone in the second.
    const JsonValue emptyMap = Util::JsonDeserialize(Util::JsonSerialize(map));
    for (const auto& [building, helper] :
         {std::pair{TagEnum::general_defender, "generalDefenderHelper"}, {TagEnum::fort, "generalHelper"}}) {
        SCOPED_TRACE(helper);
        map = Util::JsonDeserialize(Util::JsonSerialize(emptyMap));
        Post(building, helper, TagEnum::general_torvald);
        ASSERT_TRUE(Begin());
        // A scout at the building for six seconds must not bring him out; the soldiers dropped
        // below must.
        Drop(TagEnum::scout, {12, 12});
        Run(6);
        EXPECT_FALSE(Find(TagEnum::general_torvald));
        Drop(TagEnum::soldier, {16, 12}, 4, 3);
        ASSERT_GT(StepsUntil([] { return Find(TagEnum::general_torvald); }), 0);
        const Unit general = Find(TagEnum::general_torvald);
        EXPECT_TRUE(general->HasTag(TagEnum::defender) && !general->HasTag(TagEnum::player_troop));
        // The reference turns false once he has gone, so it is tested before each use.
        EXPECT_GT(StepsUntil([&] { return general && general->GetTotalDamageDealt() > 0; }), 0);
        Drop(TagEnum::archer, {16, 12}, 1, 20);
        // His death counts as harm too, and 0 is allowed because either may already have happened.
        EXPECT_GE(StepsUntil([&] { return !general || Lost(general) > 0; }), 0);
        Run(5);
        // Asks for a second one, whether or not the first still lives.
        EXPECT_FALSE(Find(TagEnum::general_torvald, 1));
        EXPECT_EQ(CompareWithReplay(), "");
    }
}

TEST_F(GeneralsTest, TheNextGeneralFollowsAfterTheBuildingsDelay) {
    constexpr int STEPS_OF_3_SECONDS = 24;
    Add(TagEnum::fort, {12, 12}, 1, R"({"generalHelper":{"m_activeGeneral":["general_torvald","general_petra"]}})");
    ASSERT_TRUE(Begin());
    Drop(TagEnum::soldier, {16, 12}, 4, 3);
    ASSERT_GT(StepsUntil([] { return Find(TagEnum::general_torvald); }), 0);
    // Counted from the step in which the first one was seen, and exact: one step more or less
    // fails.
    EXPECT_EQ(StepsUntil([] { return Find(TagEnum::general_petra); }), STEPS_OF_3_SECONDS);
}

TEST_F(GeneralsTest, TheGuestOfAnEventBuildingComesOutAfterItsDelayAlsoInTheReplay) {
    Add(Tag::GetTagFromString("event_bellora_hall"), {12, 12});
    ASSERT_TRUE(Begin());
    Drop(TagEnum::soldier, {24, 12}, 1, 3);
    Run(1);
    const Unit enemy = Find(TagEnum::soldier);
    // The clock starts only when the soldier, dropped 12 away, has come within 7.5 of the hall.
    // Otherwise his walk would count towards the delay.
    ASSERT_GT(StepsUntil([&] { return (enemy->isobody->position() - engine::Vector3{12, 12, 0}).Length() < 7.5f; }), 0);
    EXPECT_NEAR(StepsUntil([] { return Find(TagEnum::event_general_bellora); }), 16, 3) << "two seconds";
    const Unit general = Find(TagEnum::event_general_bellora);
    EXPECT_TRUE(general->HasTag(TagEnum::defender) && !general->HasTag(TagEnum::player_troop));
    Drop(TagEnum::soldier, {16, 12}, 4, 2);
    EXPECT_GT(StepsUntil([&] { return general && general->GetTotalDamageDealt() > 0; }), 0);
    Run(10);
    EXPECT_FALSE(Find(TagEnum::event_general_bellora, 1));
    EXPECT_EQ(CompareWithReplay(), "");
}

TEST_F(GeneralsTest, APostedGeneralBringsTheRetinueThatTheLibraryTeaches) {
    Post(TagEnum::fort, "generalHelper", TagEnum::general_ysenne);
    JsonValue& research = map.Entry("player").Entry("stats");
    struct Case {
        const char* learnt;
        int guards, gunners;
    };
    for (const auto& [learnt, guards, gunners] :
         {Case{"", 0, 0}, {"TECH_GENERAL_DEFENDER_BONUS", 3, 0}, {"TECH_MACHINEGUN_RETINUE", 0, 2}}) {
        SCOPED_TRACE(learnt);
        // Nothing is taken back between the rounds, so in the third both are learnt, and the two
        // gunners come instead of the three guards, not beside them.
        if (*learnt) research.Set(learnt, 1);
        ASSERT_TRUE(Begin());
        Drop(TagEnum::soldier, {16, 12}, 4, 3);
        ASSERT_GT(StepsUntil([] { return Find(TagEnum::general_ysenne); }), 0);
        Step(4);
        EXPECT_EQ(Count(TagEnum::defender_soldier), guards);
        EXPECT_EQ(Count(TagEnum::defender_machinegun), gunners);
        EXPECT_EQ(CompareWithReplay(), "");
    }
}

TEST_F(GeneralsTest, ADefendingKavrelsShipShellsOnlyAttackers) {
    const engine::Vector3 place{15, 15};
    Start();
    const Unit kavrel = Defender(TagEnum::general_kavrel, {-15, -15});
    // Both stand on the same spot, so a shell that reaches one could reach the other, and Tough()
    // keeps them alive to be measured. The general himself is far off in the opposite corner.
    const Unit guard = Tough(Defender(TagEnum::defender_soldier, place)),
               enemy = Tough(Attacker(TagEnum::soldier, place));
    constexpr float BROADSIDE = 1000, SWORDS = 500;  // what they do to each other meanwhile is less
    SpellMgr::CastUnitSpell(TagEnum::trade_turtle_boat, 1, place, kavrel.Get());
    Run(3);
    EXPECT_GT(Lost(enemy), BROADSIDE);
    EXPECT_LT(Lost(guard), SWORDS);
}

TEST_F(GeneralsTest, AnAttackingKavrelHoldsFastForSixSecondsAlsoInTheReplay) {
    const TagEnum ability = Tag::GetTagFromString("hold_fast");
    GiveTactic(ability, 0);
    ASSERT_TRUE(Begin());
    Drop(TagEnum::general_kavrel, {15, 15});
    Drop(TagEnum::soldier, {15, 15});
    Step(3);
    const Unit kavrel = Find(TagEnum::general_kavrel);
    SpellMgr::CastInstantSpell(*SpellConfig::Get(ability), true);
    Step();
    ASSERT_TRUE(IsInvulnerable(kavrel));
    // Dropped on the same spot, the soldier shows that the ability does not spread to those beside
    // him.
    EXPECT_FALSE(IsInvulnerable(Find(TagEnum::soldier)));
    // At about 0.13 s a step, six seconds are 46 steps.
    EXPECT_NEAR(StepsUntil([&] { return !IsInvulnerable(kavrel); }), 46, 1);
    EXPECT_EQ(CompareWithReplay(), "");
}

TEST_F(GeneralsTest, ADefendingKavrelHoldsFastAsOftenAsHisResearchAllows) {
    Post(TagEnum::general_defender, "generalDefenderHelper", TagEnum::general_kavrel);
    JsonValue& research = map.Entry("player").Entry("stats");
    for (const auto& [learnt, casts] : {std::pair{"nothing", 0}, {"TECH_KAVREL_SKILL", 1}, {"TECH_LEADER_KAVREL", 2}}) {
        SCOPED_TRACE(learnt);
        // Stays learnt in later rounds, so the third has both and expects two casts.
        if (casts > 0) research.Set(learnt, 1);
        Start();
        const Unit enemy = WithHealth(10'000'000, Attacker(TagEnum::soldier, {16, 12}));
        ASSERT_GT(StepsUntil([] { return Find(TagEnum::general_kavrel); }), 0);
        const Unit kavrel = WithHealth(10'000'000, Find(TagEnum::general_kavrel));
        // Gives true, added below as 1, if he holds fast within 30 s. Each check also sets the
        // attacker 4 away from him again, so the condition must be run for its effect, not only
        // for its answer.
        const auto castsAgainst = [&](const Unit& attacker) {
            return RunUntil(
                [&] {
                    attacker->UpdatePositionAndWorldGrid(kavrel->isobody->position() + engine::Vector3{4, 0, 0});
                    return IsInvulnerable(kavrel);
                },
                30);
        };
        int seen = castsAgainst(enemy);
        Kill(enemy);  // his cooldown of 40 s stands still while he strikes
        Run(39);
        // The first cast must have run out, or it would be counted twice. The 39 s and the 30 s
        // that follow reach past the cooldown together.
        ASSERT_FALSE(IsInvulnerable(kavrel));
        // Where one cast is allowed, this second wait runs out and the sum stays 1.
        seen += castsAgainst(WithHealth(10'000'000, Attacker(TagEnum::soldier, {16, 12})));
        EXPECT_EQ(seen, casts);
    }
}

}  // namespace
}  // namespace game
