/*
 * Tests the defences of a city one at a time: weapons, traps, and buildings that send out
 * defenders. Stage builds a map with one defence and a distant house and starts a battle; Send and
 * Dummy then bring in attackers, and the tests count steps, lost health and defenders. Some rules
 * need two battles, so Stage can be called repeatedly, and what a test wrote into the player's
 * part of the map stays for the next one. The last test puts many defences on one map and compares
 * the fight with its replay.
 */
#include <gmock/gmock.h>

#include "battle/defences/CannonHelper.h"
#include "battle/defences/DefenceRules.h"
#include "battle/defences/DefenderFactoryHelper.h"
#include "battle/defences/ThreatHelper.h"
#include "battle/defences/TrapHelper.h"
#include "battle/session/BattleConfig.h"
#include "config/settings/ArmySettings.h"
#include "fights/FightFixture.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

using engine::Vector3;

// One defence in the middle of the map, and a house in a far corner that keeps the battle going.
class DefencesTest : public FightTest {
  protected:
    DefencesTest() : FightTest(12) {}
    // Disable changes this global, which would otherwise carry over into the tests that follow.
    ~DefencesTest() override { GlobalVars::MAX_DEBUFF_AMOUNT = m_leastDamage; }

    // Replaces the entities but not the player's data, so bonuses have to be in the map before the
    // call. Each call starts a new battle, so use the returned reference just until the next one.
    // EXPECT is used because ASSERT needs a function that returns nothing.
    Entity& Stage(TagEnum kind, int level = 1, const std::string& saves = "{}") {
        map.Set("entities", JsonValue::MakeList({}));
        Add(TagEnum::house, m_house);
        Add(kind, {0, 0}, level, saves);
        EXPECT_TRUE(Begin());
        return *Find(kind);
    }
    static Entity& Send(TagEnum kind, Vector3 place) {
        // The number of units already there is the index of the new one, provided that none of its
        // kind dies while it lands.
        const int index = Count(kind);
        Drop(kind, place);
        EXPECT_TRUE(RunUntil([&] { return Find(kind, index); }, 2));
        return *Find(kind, index);
    }
    // A unit that neither drives nor hurts, at a distance from an entity.
    static Entity& Dummy(const Entity& from, Vector3 offset, TagEnum kind = TagEnum::heavytank) {
        Entity& unit = Send(kind, from.isobody->position() + offset);
        Disable(unit);
        return unit;
    }
    // With the lower limit at 0, a suppression with both amounts at 0 takes away movement and
    // damage entirely. The limit is global, so debuffs on other units reach down to 0 too until
    // the fixture is destroyed.
    static void Disable(Entity& unit) {
        GlobalVars::MAX_DEBUFF_AMOUNT = 0;
        unit.StartSuppression(1000, 0, 0);
    }
    static float Lost(const Entity& unit) { return unit.GetMaxHealth() - unit.GetHealth(); }
    static void SetStat(Entity& entity, TagEnum stat, int amount) {
        // The total is the stored part plus the part that isn't persistent, so the latter is taken
        // off first: for a total of 4 with 1 from bonuses, 3 is stored.
        entity.GetStats().Set(stat, amount - entity.GetStats().GetNonPersistent(stat));
    }
    // Checks before the first step, so a condition that already holds gives 0. It gives up at 1000
    // steps, about 130 s, and then returns 1000, which the caller's expectation has to catch.
    static int StepsUntil(const std::function<bool()>& isDone) {
        int steps = 0;
        for (; !isDone() && steps < 1000; ++steps) Step();
        return steps;
    }
    // Reads what would be written into the saved city, which can differ from the trap's state in
    // the battle.
    static std::string SavedState(Entity& trap) {
        return trap.Get<TrapHelper>()->GetSaveObject()["nextState"].ToText();
    }
    static void Destroy(Entity& building) { building.UpdateHealth(-1e6f); }

    Vector3 m_house{-20, -20};

  private:
    // Read when the fixture is built, before a test body can call Disable.
    const float m_leastDamage = GlobalVars::MAX_DEBUFF_AMOUNT;
};

// --- weapons

TEST_F(DefencesTest, ATowerKeepsItsPeriodAndIsSilentUnderLockdown) {
    Entity& tower = Stage(TagEnum::tower_troop);
    const Entity& tank = Dummy(tower, {4, 0});
    // The inner capture notes the loss at the moment of the call, so each call waits for one
    // further hit.
    const auto stepsToNextHit = [&] { return StepsUntil([&, lost = Lost(tank)] { return Lost(tank) > lost; }); };
    // The first hit comes after an unknown time of aiming. It sets the starting point for the
    // periods measured below.
    stepsToNextHit();
    EXPECT_FLOAT_EQ(Lost(tank), tower.Get<CannonHelper>()->GetDamage());
    // 1.5 s are 11.54 steps, and the rest of a step counts towards the next shot.
    int steps = 0;
    for (int shot = 0; shot < 13; ++shot) {
        const int between = stepsToNextHit();
        EXPECT_THAT(between, ::testing::AnyOf(11, 12));
        steps += between;
    }
    // Single gaps vary between 11 and 12 steps, but 13 periods of 11.54 steps make 150. Dropping
    // the rest of a step each time would drift away from that.
    EXPECT_NEAR(steps, 150, 1);

    tower.SetLockdown(true, false, 5);
    // 5 s of lockdown are 38 steps, and then a full period of 12 passes before the next hit.
    EXPECT_NEAR(stepsToNextHit(), 38 + 12, 2);
    tower.SetSuppressed(20, 2);
    // Suppression by 2 doubles the period: twice 11.54 is 23 steps.
    EXPECT_NEAR(stepsToNextHit(), 23, 1);
}

TEST_F(DefencesTest, DefencesThatAreBeingUpgradedDoNothing) {
    for (const TagEnum kind : {TagEnum::tower_troop, TagEnum::defender_tower_redoubt, TagEnum::defender_tower_soldier,
                               TagEnum::trap_spike_pit}) {
        SCOPED_TRACE(ToText(kind));
        const Entity& defence = Stage(kind, 1, R"({"upgradeHelper":{"nextState":"state_upgrading"}})");
        ASSERT_TRUE(defence.IsUpgrading());
        // A trap needs its victim on top of it, while the others get one within their reach.
        const Entity& tank = Dummy(defence, {defence.HasTag(TagEnum::trap) ? 0.5f : 3, 0});
        Run(8);
        EXPECT_EQ(Lost(tank), 0);
        EXPECT_EQ(Count(TagEnum::defender), 0);
    }
}

TEST_F(DefencesTest, AShellWeakensWithDistanceAndSparesAircraftAndThoseNearTheGun) {
    Entity& gun = Stage(TagEnum::cannon, 8);
    // The blast is centred on the target, 7 from the gun. One tank stands 1 beside it, another 2.5
    // beyond it, and one just 2.5 from the gun, too close to be aimed at.
    const Entity &near = Dummy(gun, {0, -2.5f}), &target = Dummy(gun, {7, 0}), &beside = Dummy(gun, {8, 0});
    const Entity& outside = Dummy(gun, {9.5f, 0});
    Entity& plane = Send(TagEnum::bomber, {20, 20});
    ASSERT_TRUE(RunUntil(
        [&] {
            // Puts the plane back over the target before each step, so that it is inside the blast
            // when the shell lands.
            plane.ForcePosition(target.isobody->position());
            return Lost(target) > 0;
        },
        10));
    const float damage = gun.Get<CannonHelper>()->GetDamage();
    EXPECT_NEAR(Lost(target) / damage, 1, 0.06);
    // Full damage at the centre falls to half at a distance of 1 and has reached nothing at 2.5.
    EXPECT_NEAR(Lost(beside) / damage, 0.5, 0.06);
    EXPECT_EQ(Lost(outside) + Lost(near) + Lost(plane), 0);
}

TEST_F(DefencesTest, WeaponsAndMinesWithAnArcSpareThoseBehind) {
    for (const TagEnum kind :
         {TagEnum::defender_tower_redoubt, TagEnum::defensive_flamethrower, TagEnum::trap_claymore}) {
        SCOPED_TRACE(ToText(kind));
        const Entity& defence = Stage(kind);
        // These defences face along positive x: two tanks stand in front, near and farther off,
        // and the third behind. They are dropped in this order, so the indices below tell them
        // apart.
        for (const Vector3 offset : {Vector3(1.8f, 0), Vector3(3.3f, 0.4f), Vector3(-3.3f, 0)})
            Drop(TagEnum::heavytank, defence.isobody->position() + offset);
        // Tanks are disabled once all three have landed, before they can drive out of their
        // places.
        ASSERT_TRUE(RunUntil([] { return Find(TagEnum::heavytank, 2); }, 2));
        for (const auto& tank : TagQuery::All(TagEnum::heavytank)) Disable(*tank);
        Run(3);
        EXPECT_GT(Lost(*Find(TagEnum::heavytank, 0)), 0);
        EXPECT_GT(Lost(*Find(TagEnum::heavytank, 1)), 0);
        EXPECT_EQ(Lost(*Find(TagEnum::heavytank, 2)), 0);
    }
}

TEST_F(DefencesTest, ASiloOpensWhenTheThreatIsEnoughAndStartsEachBattleClosed) {
    // With this reduction the silo warns at a threat of 40 and opens at 80.
    map.Entry("player").Entry("stats").Set("TECH_TOWER_SILO_THREAT_REDUCTION_BONUS", 20);
    // The second battle begins after the silo stood open in the first. At 39 it has to be closed
    // again.
    for (int battle = 0; battle < 2; ++battle) {
        Entity& silo = Stage(TagEnum::tower_silo);
        ThreatHelper& threat = *silo.Get<ThreatHelper>();
        const Entity& tank = Dummy(silo, {12, 12});
        Run(1);
        // The mere presence of a tank raises the threat, which is why the stages below set the
        // level by difference.
        EXPECT_GT(threat.GetThreatLevel(), 0);
        const struct {
            float level;
            bool warns, isOpen;
        } stages[] = {{39, false, false}, {40, true, false}, {79, true, false}, {80, true, true}};
        for (const auto& [level, warns, isOpen] : stages) {
            // The call adds to the level, so the current value is subtracted to land exactly on
            // the wanted one.
            threat.UpdateThreatLevel(level - threat.GetThreatLevel());
            EXPECT_EQ(threat.HasReachedWarningThreshold(), warns) << level;
            // Long enough for an open silo to fire and hit, so that no loss really means closed.
            Run(17);
            EXPECT_EQ(Lost(tank) > 0, isOpen) << level;
        }
    }
}

// --- traps

TEST_F(DefencesTest, ATrapIsHiddenUntilItFiresOnceAndStaysSprungExceptInAWar) {
    Entity& pit = Stage(TagEnum::trap_spike_pit);
    Run(1);
    EXPECT_TRUE(pit.display->IsHidden());
    const Entity& first = Dummy(pit, {0.5f, 0});
    Run(1);
    // The second tank arrives a second after the first, which has set the trap off by then, and
    // must stay unhurt.
    const Entity& second = Dummy(pit, {0, 0.5f});
    Run(3);
    EXPECT_FALSE(pit.display->IsHidden());
    EXPECT_EQ(Lost(first), pit.Get<TrapHelper>()->GetDamage());
    EXPECT_EQ(Lost(second), 0);
    EXPECT_EQ(SavedState(pit), "spent");

    // The config is handed out as const, and the test needs the war flag just for one look at the
    // saved state. In a war the sprung trap is saved as idle, so it is armed again next time.
    bool& isWar = const_cast<BattleConfig*>(BattleMgr::GetBattleConfig())->isWorldWar;
    isWar = true;
    EXPECT_EQ(SavedState(pit), "idle");
    isWar = false;

    // Loads a city whose trap was already spent when saved: it must not fire again.
    const Entity& sprung = Stage(TagEnum::trap_spike_pit, 1, R"({"trapHelper":{"nextState":"spent"}})");
    const Entity& later = Dummy(sprung, {0.5f, 0});
    Run(2);
    EXPECT_EQ(Lost(later), 0);
}

TEST_F(DefencesTest, EachTrapAnswersItsOwnSortOfAttacker) {
    const struct {
        // Rows that leave the last field out get zero there, which the check below takes as
        // NULL_TAG.
        TagEnum trap, ignored, prey, defender;  // without a defender the trap itself hurts or slows
    } cases[] = {
        {TagEnum::trap_caltrops, TagEnum::bomber, TagEnum::heavytank},
        {TagEnum::trap_ambush, TagEnum::bomber, TagEnum::heavytank, TagEnum::defender_soldier},
        {TagEnum::trap_air, TagEnum::heavytank, TagEnum::bomber},
        {TagEnum::trap_ambush_air, TagEnum::heavytank, TagEnum::bomber, Tag::GetTagFromString("defender_interceptor")},
    };
    m_house = {2, 2};  // aircraft fly to it
    for (const auto& [kind, ignored, prey, defender] : cases) {
        SCOPED_TRACE(ToText(kind));
        Entity& trap = Stage(kind);
        // The wrong sort of unit stands on the trap for 12 s, so the trap had ample time to react
        // to it.
        Dummy(trap, {0, 0}, ignored);
        Run(12);
        EXPECT_FALSE(trap.IsTrapFired());
        const Entity& unit = Dummy(trap, {0, 0}, prey);
        ASSERT_TRUE(RunUntil([&trap] { return trap.IsTrapFired(); }, 12));
        // The ambush needs a moment to appear after the trap has fired.
        Step(2);
        if (defender != TagEnum::NULL_TAG) EXPECT_EQ(Count(defender), trap.Get<TrapHelper>()->GetAmbush());
        // Caltrops slow without hurting, the air trap hurts by itself, and in an ambush the
        // defenders do the damage.
        EXPECT_TRUE(RunUntil([&] { return trap.ShouldSlow() || Lost(unit) > 0; }, 15));
    }
}

TEST_F(DefencesTest, ATripWireCallsAlertedDefendersOutAtOnce) {
    Add(TagEnum::defender_tower_cavalry, {3, 0});
    Add(TagEnum::trap_tripwire, {0, 0});
    ASSERT_TRUE(Begin());
    Dummy(*Find(TagEnum::trap_tripwire), {-2, 0});
    Run(1);
    // One rider after a single second is the trap's doing, since the stable's own wave takes about
    // 10 s to come.
    ASSERT_EQ(Count(TagEnum::defender_cavalry), 1);
    EXPECT_TRUE(Find(TagEnum::defender_cavalry)->IsAlerted());
    Run(11);
    EXPECT_EQ(Count(TagEnum::defender_cavalry), 2) << "the stable's own wave is still to come";
}

TEST_F(DefencesTest, ADecoyDrawsAttackersForItsDuration) {
    const Entity& trap = Stage(TagEnum::trap_decoy);
    const Entity& soldier = Send(TagEnum::soldier, {2, 2});
    ASSERT_TRUE(RunUntil([] { return Find(TagEnum::defender_decoy); }, 2));
    // The condition also carries a check: at each step at which the decoy is hurt, the soldier
    // must be aiming at it.
    const int steps = StepsUntil([&] {
        if (const Entity* decoy = Find(TagEnum::defender_decoy); decoy && Lost(*decoy) > 0)
            EXPECT_EQ(soldier.GetCurrentTarget(), decoy);
        return !Find(TagEnum::defender_decoy);
    });
    EXPECT_NEAR(steps * Main::FIXED_UPDATE_TIME, 8, 0.5);
    // The soldier stayed with the decoy instead of walking off to the house.
    EXPECT_LT(Vector3::Distance(soldier.isobody->position(), trap.isobody->position()), 3);
    EXPECT_TRUE(trap.IsTrapSpent());
    Run(2);
    // Once the decoy is gone, the soldier turns to the one building that is left to attack.
    EXPECT_EQ(soldier.GetCurrentTarget(), Find(TagEnum::house));
}

TEST_F(DefencesTest, ShellsHurtADecoy) {
    Stage(TagEnum::trap_decoy);
    Send(TagEnum::lightsiege, {2, 2});
    // Looks the decoy up anew each time, because it appears only after the trap fires and vanishes
    // later.
    const auto isHurt = [] {
        const Entity* decoy = Find(TagEnum::defender_decoy);
        return decoy && Lost(*decoy) > 0;
    };
    EXPECT_TRUE(RunUntil(isHurt, 8));
}

TEST_F(DefencesTest, OnlyAFallenBastionSlows) {
    // Walks the same stretch beside the bastion in a new battle each time, so the ratio shows just
    // the effect of the ruin.
    const auto distanceWalked = [this](bool hasFallen) {
        Entity& bastion = Stage(TagEnum::bastion);
        if (hasFallen) Destroy(bastion);
        const Entity& soldier = Send(TagEnum::soldier, bastion.isobody->position() + Vector3(-1.5f, 1.5f));
        // Lets the soldier get going first, so that standing about after the landing isn't
        // measured.
        Run(0.6);
        const Vector3 start = soldier.isobody->position();
        Run(1);
        return Vector3::Distance(start, soldier.isobody->position());
    };
    // A ratio of 0.7 means that the ruin takes 30% off the speed.
    EXPECT_NEAR(distanceWalked(true) / distanceWalked(false), 0.7, 0.05);
}

TEST_F(DefencesTest, ARuinNeitherStrengthensNorSlows) {
    Add(TagEnum::cannon, {5, 0});
    Add(TagEnum::power_plant, {0, 0});
    // The wonder is loaded as finished, the state in which it slows attackers.
    Add(TagEnum::wonder_colosseum, {0, 8}, 1, R"({"wonderHelper":{"nextState":"state_finished"}})");
    ASSERT_TRUE(Begin());
    const auto& shot = *Find(TagEnum::cannon)->Get<CannonHelper>();
    Entity &plant = *Find(TagEnum::power_plant), &arena = *Find(TagEnum::wonder_colosseum);
    // Noted while the plant stands. The later check asks for less rather than for zero, so other
    // bonuses may remain.
    const int strengthened = shot.GetDamageBonus();
    EXPECT_TRUE(arena.ShouldSlow());
    Destroy(plant);
    Destroy(arena);
    EXPECT_LT(shot.GetDamageBonus(), strengthened);
    EXPECT_FALSE(arena.ShouldSlow());
}

TEST_F(DefencesTest, APowerPlantStrengthensAllDefencesThatShoot) {
    Add(TagEnum::power_plant, {0, 0});
    constexpr TagEnum GUNS[] = {TagEnum::tower_troop,
                                TagEnum::tower_air,
                                TagEnum::cannon,
                                TagEnum::tower_silo,
                                TagEnum::fort,
                                TagEnum::stronghold,
                                TagEnum::defender_tower_redoubt,
                                TagEnum::defensive_flamethrower};
    // Two rows of four around the plant: x runs through -6, -2, 2 and 6, y is -4 and then 4.
    for (int i = 0; const TagEnum kind : GUNS) Add(kind, Vector3(i % 4 * 4 - 6, i / 4 * 8 - 4)), ++i;
    ASSERT_TRUE(Begin());
    for (const TagEnum kind : GUNS) {
        const Entity& gun = *Find(kind);
        EXPECT_GT(Defence::SumOfPowerPlants(gun, TagEnum::power_plant_damage, TagEnum::power_plant_damage_boosted), 0)
            << ToText(kind);
    }
}

// --- defenders

TEST_F(DefencesTest, AWaveComesAfterItsDelayOnePerStepAndNotForAircraftAlone) {
    Entity& stable = Stage(TagEnum::defender_tower_cavalry);
    SetStat(stable, TagEnum::NUM_DEFENDERS, 4);
    Entity& plane = Send(TagEnum::bomber, {20, 20});
    // Holds the plane near the stable for ten steps, so that it had the chance to raise an alarm.
    for (int step = 0; step < 10; ++step) plane.ForcePosition({4, 4}), Step();
    Destroy(plane);
    // Longer than the wave's delay of 10 s, so a wave set off by the plane would have shown up.
    Run(15);
    EXPECT_EQ(Count(TagEnum::defender), 0);

    Dummy(stable, {5, 0});
    // The delay of 10 s is 77 steps of 0.13 s.
    EXPECT_NEAR(StepsUntil([] { return Count(TagEnum::defender) > 0; }), 77 + 2, 1) << "a step to notice, one to enter";
    // The first defender is already out, so the other three take three steps.
    EXPECT_EQ(StepsUntil([] { return Count(TagEnum::defender) == 4; }), 3);
    // Neither more waiting nor the fall of the stable may bring a fifth defender.
    Run(15);
    Destroy(stable);
    Run(2);
    EXPECT_EQ(Count(TagEnum::defender), 4) << "there is one wave, and its ruin has no more";
}

TEST_F(DefencesTest, TheTownHallSendsTheGuardsThatANationOrStrongholdGrants) {
    struct Case {
        const char* bonus;
        int guards;
    };
    // An unrelated stat grants no guards, the plain bonus gives its amount of 2, and the bonus per
    // age gives 2 times the city's age of 12.
    for (const auto& [bonus, guards] : {Case{"GOLD", 0}, {"BONUS_DEFENDERS", 2}, {"BONUS_DEFENDERS_PER_AGE", 2 * 12}}) {
        SCOPED_TRACE(bonus);
        // Replaces all stats, so the bonus of the previous case is gone.
        map.Entry("player").Set("stats", JsonValue::MakeMap({{bonus, 2}}));
        Dummy(Stage(TagEnum::town_hall, 1), {5, 0});
        Run(10);
        EXPECT_EQ(Count(TagEnum::defender), guards);
    }
}

TEST_F(DefencesTest, BonusesShortenTheTimeBetweenWavesToNoLessThanTenSeconds) {
    const struct {
        int reduction, percent;
        float seconds;
    } cases[] = {{0, 0, 30}, {10, 20, 16}, {10, 90, 10}, {40, 0, 10}};
    // The reduction in seconds comes first, then the percentage: (30 - 10) * 0.8 = 16, whereas the
    // other order would give 14. The last two cases would end at 2 and -10 and are raised to 10.
    for (const auto& [reduction, percent, seconds] : cases) {
        // The percentage belongs to the player and must be in the map before Stage, whereas the
        // reduction is set on the building in the running battle.
        map.Entry("player").Entry("stats").Set("TECH_DEFENDER_TOWER_SPAWN_TIME_BONUS", percent);
        Entity& guardhouse = Stage(TagEnum::defender_tower_soldier);
        SetStat(guardhouse, TagEnum::SPAWN_INTERVAL_REDUCTION, reduction);
        EXPECT_FLOAT_EQ(guardhouse.Get<DefenderFactoryHelper>()->GetSpawnInterval(), seconds);
    }
}

TEST_F(DefencesTest, ARuinFreesTheDefendersThatWereStillInsideWounded) {
    Entity& stable = Stage(TagEnum::defender_tower_cavalry);
    SetStat(stable, TagEnum::NUM_DEFENDERS, 3);
    Dummy(stable, {6, 0});
    // Half of the usual delay of 10 s, so all three riders are still inside when the stable falls.
    Run(5);
    Destroy(stable);
    Run(15);
    ASSERT_EQ(Count(TagEnum::defender_cavalry), 3);
    const Entity& rider = *Find(TagEnum::defender_cavalry);
    // Those driven out by the fall have lost a quarter of their health.
    EXPECT_NEAR(Lost(rider) / rider.GetMaxHealth(), 0.25, 0.01);
}

TEST_F(DefencesTest, DonatedTroopsComeOutOnceWheneverTheTownHallFalls) {
    const std::string archer = R"({"troopType":"archer","level":1,"nation":"DEFAULT","numTroops":1})";
    // The hall falls after 0.13, 2.47, 2.6 or 7.8 s, so the donated troops may be inside or
    // already on their way. Each time exactly three must be out in the end, with none lost or
    // doubled.
    for (const int steps : {1, 19, 20, 60}) {
        SCOPED_TRACE(steps);
        Entity& hall =
            Stage(TagEnum::town_hall, 2,
                  R"({"townhallHelper":{"m_donatedTroops":[)" + archer + "," + archer + "," + archer + "]}}");
        Dummy(hall, {5, 0});
        Step(steps);
        Destroy(hall);
        Run(3);
        ASSERT_EQ(Count(TagEnum::archer), 3);
        EXPECT_FALSE(Find(TagEnum::archer)->HasTag(TagEnum::player_troop)) << "the city's towers would shoot at it";
    }
    Destroy(*Find(TagEnum::archer));
    Run(3);
    // The list of donated troops is kept up to date even after the hall itself has fallen.
    EXPECT_EQ(Find(TagEnum::town_hall)->GetDonatedTroops().size(), 2u) << "who dies is gone";
}

TEST_F(DefencesTest, ReinforcementsComeOnceFromTheEdgeWhenTheFirstUnitIsOnTheGround) {
    map.Entry("player").Entry("stats").Set("TECH_REINFORCEMENT_DEFENDER_SOLDIER_AMOUNT", 3);
    const Entity& hall = Stage(TagEnum::town_hall, 2);
    Dummy(hall, {15, 15}, TagEnum::bomber);
    Run(5);
    // An aircraft alone doesn't call the reinforcements.
    EXPECT_EQ(Count(TagEnum::defender), 0);
    Dummy(hall, {12, 12});
    ASSERT_TRUE(RunUntil([] { return Count(TagEnum::defender) > 0; }, 1));
    // The hall is in the middle of the map, so a distance over 20 means that they enter from the
    // edge and not from a building.
    EXPECT_GT(Vector3::Distance(Find(TagEnum::defender_soldier)->isobody->position(), {}), 20);
    Run(10);
    // Ten seconds later there are still three, so they came just once.
    EXPECT_EQ(Count(TagEnum::defender), 3);
}

// --- all together

TEST_F(DefencesTest, EveryDefenceFightsAlikeInTheReplay) {
    constexpr const char* KINDS[] = {"town_hall",
                                     "fort",
                                     "stronghold",
                                     "command_post",
                                     "air_barracks",
                                     "tower_troop",
                                     "cannon",
                                     "tower_air",
                                     "tower_silo",
                                     "defender_tower_soldier",
                                     "defender_tower_cavalry",
                                     "defender_tower_redoubt",
                                     "defensive_flamethrower",
                                     "bastion",
                                     "general_defender",
                                     "food_mine"};
    constexpr const char* TRAPS[] = {"trap_spike_pit", "trap_caltrops", "trap_ambush", "trap_tripwire",
                                     "trap_claymore",  "trap_air",      "trap_decoy",  "trap_ambush_air"};
    // Sixteen buildings fill a grid of 4 by 4 with 6 between neighbours, from -9 to 9. The traps
    // below are shifted by 3 both ways and so lie in the gaps.
    for (int i = 0; const char* kind : KINDS)
        Add(Tag::GetTagFromString(kind), Vector3(i % 4 * 6 - 9, i / 4 * 6 - 9), 3), ++i;
    for (int i = 0; const char* kind : TRAPS)
        Add(Tag::GetTagFromString(kind), Vector3(i % 2 * 6 - 6, i / 2 * 6 - 12), 1), ++i;
    ASSERT_TRUE(Begin());
    // Twelve landings one second apart, on three heights of the map, mix ground troops and
    // aircraft so that defences against either have targets.
    for (const TagEnum kind : {TagEnum::soldier, TagEnum::heavytank, TagEnum::attack_heli, TagEnum::bomber})
        for (const float y : {-9, 0, 9}) {
            Drop(kind, {-16, y}, kind == TagEnum::soldier ? 7 : 1, kind == TagEnum::soldier ? 15 : 2);
            Run(1);
        }
    // The result isn't checked, because the battle need not be over for the comparison.
    RunUntil([] { return BattleMgr::IsFinishingBattle(); }, 90);
    // Makes sure that these guns really fought, since a replay of idle defences would agree too
    // easily.
    for (const TagEnum kind : {TagEnum::tower_troop, TagEnum::cannon, TagEnum::tower_air})
        EXPECT_GT(Find(kind)->GetBuildingDamageDealt(), 0) << ToText(kind);
    // The replay runs at another frame rate and at fourfold speed, neither of which may change the
    // outcome.
    EXPECT_EQ(CompareWithReplay({.framesPerSecond = 30, .speed = 4}), "");
}

}  // namespace
}  // namespace game
