/*
 * Casts tactics in staged duels and checks both their price and their effect. A test hands out the
 * tactics, calls Start, places units for either side and compares a value read before the cast
 * with the same value afterwards. Time moves only through Step, Run and the like, so a reading
 * stays valid until the test lets the battle go on. Bonuses put on the player are taken off again
 * by the test that added them.
 */
#include "battle/tactics/SpellMgr.h"
#include "config/tags/Tag.h"
#include "fights/DuelFixture.h"
#include "presentation/display/IsoBody.h"

namespace game {
namespace {

class TacticsTest : public DuelTest {
  protected:
    // How many of the tactic it has cost.
    static int Cast(TagEnum tactic, engine::Vector3 place) {
        // The price is the drop in the count over one tap and one step: 1 if the cast took place,
        // 0 if it was refused.
        const int before = Main::pm()->GetSpellCount(tactic);
        Tap(tactic, place);
        Step();
        return before - Main::pm()->GetSpellCount(tactic);
    }
};

TEST_F(TacticsTest, OnlyACastThatTakesPlaceCosts) {
    const TagEnum militia = Tag::GetTagFromString("event_summon_soldier_army_level_1");
    GiveTactic(TagEnum::trade_protection, 3);
    GiveTactic(militia);
    Start();
    Attacker(TagEnum::soldier, {18, 18});
    Step();
    EXPECT_EQ(Cast(TagEnum::trade_protection, {-15, -15}), 0) << "nobody is there";
    EXPECT_EQ(Cast(TagEnum::trade_protection, {18, 18}), 1);
    EXPECT_EQ(Cast(TagEnum::trade_protection, {18, 18}), 0) << "it is cooling down";
    // Lets the cooldown pass. The next cast lies about 1.4 from the soldier and still counts, as
    // it needs somebody in its area and not right at its centre.
    Run(1.2);
    EXPECT_EQ(Cast(TagEnum::trade_protection, {17, 17}), 1);
    EXPECT_EQ(Cast(militia, {2.4f, 0}), 0) << "beside the barracks";
}

TEST_F(TacticsTest, FiveMissilesReachAllOfThreeBuildingsAndCostOne) {
    // Two more barracks beside the one that already stands, so the indexes 0 to 2 below find
    // three.
    for (const float y : {-14.0f, 14.0f}) Add(TagEnum::barracks, {14, y}, 16);
    GiveTactic(TagEnum::offensive_missile, 2);
    Start();
    // Raises the player to exactly five missiles: one who has 3 gets 2 more.
    const int more = 5 - Main::pm()->GetTotalStat(TagEnum::NUM_MISSILES);
    Main::pm()->AddNonPersistent(TagEnum::NUM_MISSILES, more);
    SpellMgr::SelectMissileTargets();
    // The bonus is needed only while targets are chosen. The chosen places stay, so there are
    // still five after it is gone.
    Main::pm()->AddNonPersistent(TagEnum::NUM_MISSILES, -more);
    EXPECT_EQ(SpellMgr::GetMissileCastLocations(TagEnum::offensive_missile).size(), 5);
    Main::CastMissileSpell(TagEnum::offensive_missile);
    Run(4);
    for (const Unit building : {Find(TagEnum::barracks, 0), Find(TagEnum::barracks, 1), Find(TagEnum::barracks, 2)})
        EXPECT_GT(Lost(building), 0);
    EXPECT_EQ(Main::pm()->GetSpellCount(TagEnum::offensive_missile), 1);
}

TEST_F(TacticsTest, AFieldOfTenSecondsHealsNineTimesAndNoHealHelpsTheOtherSide) {
    GiveTactic(TagEnum::trade_heal);
    Start();
    const Unit own = Tough(Attacker(TagEnum::soldier, {18, 18}));
    const Unit enemy = Tough(Defender(TagEnum::defender_soldier, {18, 18.6f}));
    // Both lose so much that no heal here can fill them up; at full health a further heal would
    // not show.
    for (const Unit& unit : {own, enemy}) unit->UpdateHealth(-90'000);
    ASSERT_EQ(Cast(TagEnum::trade_heal, {18, 18}), 1);
    int heals = 0;
    for (int step = 0; step < 100; ++step) {
        const float before = Lost(own);
        Step();
        // Adds 1 for a step in which the loss shrank, whatever the amount, so this counts heals
        // and not health.
        heals += Lost(own) < before;
    }
    EXPECT_EQ(heals, 9);
    EXPECT_EQ(Count(TagEnum::spell_marker), 0);
    const float ownBefore = Lost(own), enemyBefore = Lost(enemy);
    // A heal cast by a single unit instead of a field. The enemy stands only 0.6 away and must
    // gain nothing from it.
    SpellMgr::CastUnitSpell(Tag::GetTagFromString("first_aid"), 1, {18, 18}, own.Get());
    EXPECT_LT(Lost(own), ownBefore);
    EXPECT_EQ(Lost(enemy), enemyBefore);
    // The enemy has lost more than the 90'000 taken at the start, so the field did not heal it
    // either.
    EXPECT_GT(enemyBefore, 90'000);
}

TEST_F(TacticsTest, EachLevelOfFieldSurgeryHealsMore) {
    for (const int percent : {0, 4, 8, 12}) {
        SCOPED_TRACE(percent);
        GiveTactic(TagEnum::trade_heal);
        Start();
        Main::pm()->AddNonPersistent(TagEnum::TECH_TACTIC_HEAL_EFFECT_BONUS, percent);
        const Unit soldier = Tough(Attacker(TagEnum::soldier, {18, 18}));
        soldier->UpdateHealth(-90'000);
        Cast(TagEnum::trade_heal, {18, 18});
        const float before = Lost(soldier);
        ASSERT_GT(StepsUntil([&] { return Lost(soldier) < before; }), 0);
        // A heal gives 6 percent of the 100'000 health, raised by the bonus: 6000 at 0, 6240 at 4,
        // 6480 at 8 and 6720 at 12.
        EXPECT_NEAR(before - Lost(soldier), 100'000 * 0.06 * (100 + percent) / 100, 1);
        // Without this the rounds would add up, and the third would heal with 12 percent instead
        // of 8.
        Main::pm()->AddNonPersistent(TagEnum::TECH_TACTIC_HEAL_EFFECT_BONUS, -percent);
    }
}

TEST_F(TacticsTest, DecoysDrawADefenderAndTheirMarkerEndsWithTheLast) {
    GiveTactic(TagEnum::trade_decoy);
    Start();
    const Unit guard = Defender(TagEnum::defender_soldier, {12, 15});
    ASSERT_EQ(Cast(TagEnum::trade_decoy, {16, 15}), 1);
    Run(2);
    EXPECT_TRUE(guard->GetCurrentTarget() && guard->GetCurrentTarget()->IsDecoy());
    ASSERT_EQ(Living(TagEnum::decoy_soldier).size(), 4);
    for (const Unit& decoy : Living(TagEnum::decoy_soldier)) {
        // Checked before each of the four deaths: one marker serves the whole group and stays
        // while a single decoy lives.
        EXPECT_EQ(Count(TagEnum::spell_marker), 1);
        Kill(decoy);
        Step();
    }
    EXPECT_EQ(Count(TagEnum::spell_marker), 0);
}

TEST_F(TacticsTest, EachTacticDoesWhatItsDescriptionSays) {
    struct Scene {
        Unit soldier, guard, tower;
        // Asks what a blow would do without striking it, so measuring does not change the tower.
        float SoldiersBlow() const { return soldier->GetTroopHelper()->GetDamageDoneToTarget(*tower); }
    };
    struct Case {
        const char* tactic;
        engine::Vector3 place;
        // Takes a member function of Scene as well as a lambda. A yes or no becomes 1 or 0, so
        // such states are measured like numbers.
        std::function<float(const Scene&)> measure;
        float factor;  // by which it changes; 0: it grows from nothing
    };
    // Soldier and guard stand in opposite corners, so that a tactic on one does not reach the
    // other.
    const engine::Vector3 soldier{-18, 18}, guard{18, -18}, tower{12, 12};
    // This measure does strike: it deals 100 and returns what got through, which a protection of
    // 0.7 turns into 70. The soldier is made tough to bear it twice.
    const auto hurtBy100 = [](const Scene& scene) { return scene.soldier->ApplyAttackDamage(100, scene.guard->pm); };
    const Case cases[] = {
        {"trade_invulnerable_self", soldier, &Scene::SoldiersBlow, 1.25f},
        {"trade_weaken", tower, &Scene::SoldiersBlow, 1.3f},
        {"trade_protection", soldier, hurtBy100, 0.7f},
        {"trade_sabotage", tower, [](const Scene& scene) { return Lost(scene.tower); }},
        {"trade_smoke", guard, [](const Scene& scene) { return Lost(scene.guard); }},
        {"trade_lockdown", tower, [](const Scene& scene) { return scene.tower->IsLockdown(); }},
        {"trade_convert", guard, [](const Scene& scene) { return scene.guard->HasTag(TagEnum::player_troop); }},
        {"trade_radial_rally", soldier,
         [](const Scene& scene) { return scene.soldier->GetTroopHelper()->IsQuickMarch(); }},
        {"perpetual_rally", {-18, 0}, [](const Scene& scene) { return scene.soldier->IsRallying(); }},
    };
    Add(TagEnum::tower_troop, tower, 9);
    for (const Case& test : cases) {
        SCOPED_TRACE(test.tactic);
        const TagEnum tactic = Tag::GetTagFromString(test.tactic);
        GiveTactic(tactic);
        Start();
        const Scene scene{Tough(Attacker(TagEnum::soldier, soldier)), Defender(TagEnum::defender_soldier, guard),
                          Find(TagEnum::tower_troop)};
        Step();
        const float before = test.measure(scene);
        Cast(tactic, test.place);
        Run(1.2);
        // A blow of 40 that becomes 50 gives 1.25. Cases without a factor start at exactly 0,
        // where a ratio would mean nothing, so they only have to rise.
        if (test.factor > 0)
            EXPECT_NEAR(test.measure(scene) / before, test.factor, 0.011);
        else
            EXPECT_TRUE(before == 0 && test.measure(scene) > 0);
    }
}

}  // namespace
}  // namespace game
