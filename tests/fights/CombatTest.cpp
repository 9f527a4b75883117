/*
 * Tests single rules of combat in small staged duels: when blows land, healing, splash, choice of
 * target, conversion, auras, carriers and bonuses. Start opens a battle, Attacker and Defender
 * place units, and StepsUntil counts the fixed steps until something shows, so most expectations
 * are exact step counts or exact losses of health. The last test instead sends each suitable kind
 * of troop against the city and compares the fight with its replay.
 */
#include "battle/army/TroopConfig.h"
#include "battle/combat/HealthBar.h"
#include "battle/combat/HealthBarMgr.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/tactics/UtilAreaEffects.h"
#include "content/gameconfig/GameConfig.h"
#include "fights/DuelFixture.h"

namespace game {
namespace {

class CombatTest : public DuelTest {
  protected:
    // Deals one blow at once, without the approach and the swing, so that a test decides how many
    // blows fall and on whom.
    static void Hit(const Unit& attacker, const Unit& victim) {
        TroopAttackHelper& attack = attacker->GetTroopHelper()->AttackHelper();
        attack.attackTarget = victim;
        attack.ApplyDamage();
    }
};

TEST_F(CombatTest, AHitLandsAfterItsOwnTimeAtAnyDistanceAndBringsTheBar) {
    struct Case {
        TagEnum kind;
        float distance;
        // 0.5 s fills four steps, but the swing's own is over when the count starts, which leaves
        // 3. 0.7 s is 5.4 steps, so the arrow arrives on the 6th.
        int steps;  // of 0.13 s: an arrow of speed 10 takes 0.7 s; a blow 0.5 s, the step of the swing included
    };
    for (const Case& test : {Case{TagEnum::soldier, 0.8f, 3}, {TagEnum::archer, 1, 6}, {TagEnum::archer, 3.3f, 6}}) {
        SCOPED_TRACE(ToText(test.kind) + " from " + std::to_string(test.distance));
        Start();
        const Unit target = Find(TagEnum::barracks), unit = Attacker(test.kind, {2 + test.distance, 0});
        // The count below starts at the swing, not at the arrival. Zero is fine here, since a unit
        // placed in range may swing right away.
        ASSERT_GE(StepsUntil([&] { return unit->currentDisplayAction == TagEnum::attack; }), 0);
        EXPECT_FALSE(HealthBarMgr::FindHealthBar(*target));
        EXPECT_EQ(StepsUntil([&] { return Lost(target) > 0; }), test.steps);
        EXPECT_EQ(Lost(target), unit->GetTroopHelper()->damage());
        // The bar follows the damage, so it gets one more step to appear.
        Step();
        const HealthBar* bar = HealthBarMgr::FindHealthBar(*target);
        ASSERT_TRUE(bar);
        EXPECT_NEAR(bar->GetFill(), target->GetHealth() / target->GetMaxHealth(), 0.001);
    }
}

TEST_F(CombatTest, AWagonHealsUpToTheMaximum) {
    Start();
    const Unit soldier = Attacker(TagEnum::soldier, {14, 14}, 4);
    Attacker(TagEnum::supplywagon, {15, 15});
    soldier->UpdateHealth(-5);
    // Stops at the first change of the wound. Healing beyond the maximum would show as a negative
    // loss.
    ASSERT_GT(StepsUntil([&] { return Lost(soldier) != 5; }), 0);
    EXPECT_EQ(Lost(soldier), 0);
}

TEST_F(CombatTest, OnlyTheFirstHitOfARamSplashesWalls) {
    // Makes two separate pairs: walls 0 and 1 at x = 14.5, walls 2 and 3 at x = 18.5. The ram
    // strikes 0 and then 2, so 1 and 3 show the splash.
    for (const float x : {14.5f, 18.5f})
        for (const float y : {14.5f, 15.5f}) Add(TagEnum::wall, {x, y}, 8);
    Start();
    const Unit ram = Attacker(TagEnum::batteringram, {16, 14});
    Hit(ram, Find(TagEnum::wall, 0));
    Hit(ram, Find(TagEnum::wall, 2));
    const float plain = ram->GetTroopHelper()->damage();
    // Wall 1 takes the splash of the first hit at twenty times the plain damage, wall 2 the plain
    // second hit, and wall 3 nothing, as the splash is used up.
    const float expected[] = {20 * plain, plain, 0};
    for (int wall = 1; wall <= 3; ++wall) EXPECT_EQ(Lost(Find(TagEnum::wall, wall)), expected[wall - 1]) << wall;
}

TEST_F(CombatTest, ADefenderTurnsOnItsAttackerButNotThroughAWall) {
    // Two lanes in one battle, 29 apart so that they don't disturb each other. Three walls at x =
    // 15.5 stand between guard and archer in the second lane.
    constexpr float OPEN = 14.5f, WALLED = -14.5f;
    for (const float along : {-1.0f, 0.0f, 1.0f}) Add(TagEnum::wall, {15.5f, WALLED + along});
    Start();
    for (const float y : {OPEN, WALLED}) {
        const Unit guard = Tough(Defender(TagEnum::defender_soldier, {14.5f, y}));
        const Unit archer = Attacker(TagEnum::archer, {17.5f, y});
        // The wagon is 2 away from the guard and the archer 3, so a guard that simply took the
        // nearest enemy would fail in the open lane.
        Tough(Attacker(TagEnum::supplywagon, {12.5f, y}));  // nearer, and harmless
        Hit(archer, guard);
        Step(4);
        EXPECT_EQ(guard->GetCurrentTarget() == archer.Get(), y == OPEN);
    }
}

TEST_F(CombatTest, AConvertKeepsItsShareOfTheMaximumAndFightsForTheAttacker) {
    Start();
    const Unit guard = WithHealth(1000, Defender(TagEnum::defender_soldier, {6, 6}));
    guard->UpdateHealth(-300);
    Step();
    ASSERT_TRUE(Util::DoAoeConvert(3, {6, 6}, TagEnum::defender, 1, 0, 0.5f));
    // The guard had 700 of 1000 left. Half of the maximum is 500, and the health is cut to that,
    // not scaled to 350.
    EXPECT_EQ(guard->GetHealth(), 500);
    EXPECT_EQ(guard->GetMaxHealth(), 500);
    // There is no other attacker in this battle, so damage to the barracks proves the change of
    // sides.
    EXPECT_GT(StepsUntil([] { return Lost(Find(TagEnum::barracks)) > 0; }), 0);
}

TEST_F(CombatTest, AnAuraPulsesEveryFifthStepAndSparesItsBearer) {
    Start();
    const Unit general = Attacker(TagEnum::general_maelis, {18, 18}),
               soldier = Tough(Attacker(TagEnum::soldier, {18, 19}));
    // Both are wounded alike, and the wound must be deep enough to outlast the pulses counted
    // below.
    for (const Unit& unit : {general, soldier}) unit->UpdateHealth(-200);
    for (int pulse = 0; pulse < 4; ++pulse) {
        const float before = Lost(soldier);
        const int steps = StepsUntil([&] { return Lost(soldier) < before; });
        // The first wait begins somewhere between two pulses, so its length says nothing.
        if (pulse > 0) EXPECT_EQ(steps, 5);
    }
    EXPECT_EQ(Lost(general), 200);
}

TEST_F(CombatTest, ACarrierUnloadsUntilSixAreOutAndReplacesTheFallen) {
    Start();
    Attacker(TagEnum::apc, {18, 18});
    // With this much health the barracks can't fall and end the battle before the long waits are
    // over.
    Find(TagEnum::barracks)->SetMaxHealth(100'000'000);
    Find(TagEnum::barracks)->UpdateHealth(100'000'000);
    // The times add up: nobody is out at 4 s, four at 6 s and still at 24 s, two more by 26 s, and
    // then it stays at six up to 51 s.
    for (const auto& [seconds, soldiers] : {std::pair{4, 0}, {2, 4}, {18, 4}, {2, 6}, {25, 6}}) {
        Run(seconds);
        ASSERT_EQ(std::ssize(Living(TagEnum::soldier)), soldiers) << BattleMgr::GetBattleTimer();
    }
    Kill(Living(TagEnum::soldier).front());
    EXPECT_EQ(Living(TagEnum::soldier).size(), 5);
    Run(1);
    EXPECT_EQ(Living(TagEnum::soldier).size(), 6);
}

TEST_F(CombatTest, ACarriersRepeatedOrderDoesntDisturbItsSoldiersAtAWall) {
    // Closes a ring of 24 walls around the middle. Each side starts at a corner and stops one
    // short of the next, so no place gets two walls.
    for (float i = -3; i < 3; ++i)
        for (const engine::Vector3 place : {engine::Vector3(i, -3), {3, i}, {-i, 3}, {-3, -i}})
            Add(TagEnum::wall, place, 16);
    const auto countBlows = [this](bool isOrdered) {
        Start();
        const Unit target = Find(TagEnum::barracks), soldier = Tough(Attacker(TagEnum::soldier, {7, 0.5f}));
        EXPECT_GT(StepsUntil([&] { return soldier->GetCurrentTarget() && soldier->GetCurrentTarget()->IsWall(); }), 0);
        const Unit wall = soldier->GetCurrentTarget();
        int blows = 0;
        for (int step = 0; step < 160; ++step) {
            const float before = Lost(wall);
            // Repeats the order about once a second (8 steps of 0.13 s) while the soldier is busy
            // with the wall.
            if (isOrdered && step % 8 == 0) soldier->ForceAttackTarget(target.Get());
            Step();
            blows += Lost(wall) > before;
        }
        return blows;
    };
    const int blows = countBlows(false);
    // Guards the comparison below, which would also hold if the soldier never struck at all.
    EXPECT_GT(blows, 10);
    EXPECT_EQ(countBlows(true), blows);
}

TEST_F(CombatTest, TheDefendersArtifactsWeakenOnlyTheAttackersTroops) {
    Start();
    BattleMgr::GetDefenderModel()->AddNonPersistent(TagEnum::artifactMod_ReducedHealth_Infantry, 20);
    BattleMgr::GetDefenderModel()->AddNonPersistent(TagEnum::artifactMod_ReducedDamage_Infantry, 30);
    const Unit given = Defender(TagEnum::soldier, {18, 18}), raider = Attacker(TagEnum::soldier, {-18, -18});
    // Divides the plain damage out, so that just the factor from bonuses and maluses remains and
    // the two soldiers can be compared.
    const auto blow = [](const Unit& unit) {
        return unit->GetTroopHelper()->GetDamageDoneToTarget(*Find(TagEnum::barracks)) /
               unit->GetTroopHelper()->damage();
    };
    EXPECT_NEAR(raider->GetMaxHealth() / given->GetMaxHealth(), 0.8, 0.01);
    EXPECT_NEAR(blow(raider) / blow(given), 0.7, 0.01);
}

// Both observed units enter before the other eight, so their figures have to follow later
// arrivals. With five of each kind on the field the sum is held at the cap.
TEST_F(CombatTest, FightingVehiclesAndScoutCarsStrengthenEachOtherUpToTheCap) {
    Start();
    const Unit vehicle = Attacker(TagEnum::afv, {18, 18}), car = Attacker(TagEnum::armoredcar, {18, 16});
    for (int i = 0; i < 4; ++i)
        for (const TagEnum kind : {TagEnum::afv, TagEnum::armoredcar}) Attacker(kind, {18, 14});
    constexpr float MOST_PERCENT = 20;
    EXPECT_EQ(vehicle->GetTroopHelper()->GetStackCountTNEDamageReduction(), MOST_PERCENT);
    EXPECT_EQ(car->GetTroopHelper()->GetStackCountTNEAttackBuff(), MOST_PERCENT);
}

// None of them may lack a picture, a shot or a tactic either: that would be logged.
TEST_F(CombatTest, EveryArmedKindOfTheSampleHurtsTheCityAndReplays) {
    const auto kinds = Main::gameConfig().troopMaxLevels;
    for (const auto& [kind, level] : kinds) {
        const auto has = [kind = kind](TagEnum tag) { return TroopConfig::HasTag(kind, tag); };
        // Healers and kinds without damage are left out, since they could never fulfil the wait
        // for a hurt barracks.
        if (!has(TagEnum::player_troop) || has(TagEnum::healer) || TroopConfig::GetDamage(kind, level) == 0) continue;
        SCOPED_TRACE(ToText(kind));
        ASSERT_TRUE(Begin());
        Drop(kind, {9, 3}, level);
        EXPECT_GT(StepsUntil([] { return Lost(Find(TagEnum::barracks)) > 0; }), 0);
        // Some more seconds of fighting give the replay more than the first hit to agree with.
        Run(6);
        EXPECT_EQ(CompareWithReplay(), "");
    }
}

}  // namespace
}  // namespace game
