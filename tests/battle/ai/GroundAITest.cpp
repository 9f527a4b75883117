/*
 * Tests how ground troops and defenders choose targets, get past walls and gates, and time their
 * blows, on the empty battlefield that Stage provides. A test defines its extra kinds, puts
 * buildings, walls and units down, steps the simulation and then looks at targets, places and lost
 * health. Kinds have to be defined before the first Put, which starts the battle and reads the
 * definitions. Positions count from the middle of the map, which is cell (30, 30), so a wall at x
 * -3 is in cell 27. Gaps between hits are in steps, eight to a second.
 */
#include "battle/ai/GridCosts.h"
#include "battle/ai/ParatrooperTroopUnitHelper.h"
#include "battle/ai/StageFixture.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/walls/GateHelper.h"

namespace game {
namespace {

using testing::ElementsAre;

using GroundAI = Stage;

TEST_F(GroundAI, EachKindPricesCellsInItsOwnWay) {
    Put(house, {0, 0});
    EntityController& wallPiece = Put(wall, {5, 0});
    Put(gate_base, {7, 0});
    World::SetCode(Vector3{9, 0}, World::GridCode::Expansion, true);
    const auto price = [](const UnitNodeCostData::CostFunction& costs, bool isDiagonal, bool forLandmark = false) {
        std::vector<int> prices;
        for (const int x : {33, 39, 35, 37, 31, 30}) {  // open, expansion, wall, gate, a building's rim and its inside
            FloodNode node{static_cast<uint8_t>(x), 30};
            prices.push_back(costs({node, isDiagonal, forLandmark}));
        }
        return prices;
    };
    // The detour is what makes a wall dear: 2400 for the melee soldier, 400 for the tank that sets
    // none. Being large raises a building's rim from 200 to 1000.
    const GridCosts::Soldier melee{.detour = 8}, tank{.isLarge = true, .sneaksThroughGates = true};
    EXPECT_THAT(price(melee, false), ElementsAre(200, 400, 2400, 2400, 200, 2000));
    // A diagonal step costs about 1.1423 times a straight one, cut to a whole number: 200 gives
    // 228 and 2400 gives 2741. The rim is the exception, since its 456 comes from 400 and not from
    // 200.
    EXPECT_THAT(price(melee, true), ElementsAre(228, 456, 2741, 2741, 456, 2284));
    EXPECT_THAT(price(melee, false, true), ElementsAre(200, 400, 400, 400, 200, 2000));
    EXPECT_THAT(price(tank, false), ElementsAre(200, 400, 400, 200, 1000, 2000));
    EXPECT_THAT(price(GridCosts::BatteringRam{}, true), ElementsAre(228, 685, 1142, 1142, 628, 2284));
    EXPECT_THAT(price(GridCosts::Commando{}, false), ElementsAre(200, 600, 10000, 200, 600, 2000));
    EXPECT_THAT(price(&GridCosts::Defender, true), ElementsAre(228, 685, 11423, 228, 456, 11423));
    EXPECT_THAT(price(&GridCosts::SupplyWagon, false), ElementsAre(200, 1000, 20000, 20000, 400, 4000));
    // Attackers already at a wall make it cheaper for others: three lower it from 2400 to 1400 for
    // the soldier, and five make it free for the ram.
    wallPiece.SetWallAttackerCount(3);
    EXPECT_EQ(price(melee, false)[2], 1400);
    wallPiece.SetWallAttackerCount(5);
    EXPECT_EQ(price(GridCosts::BatteringRam{}, false)[2], 0);
}

TEST_F(GroundAI, SoldiersTakeANearGap) {
    const EntityController& target = Put(house, {0, 0});
    PutRing(5, Vector3{-5, 3});
    const EntityController& unit = Put(soldier, {-14, 0});
    // Standing on a wall also ends the run, so a soldier who walks over a piece fails the next
    // check instead of reaching the house unnoticed.
    EXPECT_TRUE(RunUntil([&] { return target.IsDead() || StandsOnWall(unit); }));
    EXPECT_TRUE(target.IsDead());
    EXPECT_EQ(DamagedWalls(), 0);
}

TEST_F(GroundAI, SoldiersBreakClosedRingsFromTheOutside) {
    const EntityController& target = Put(house, {0, 0});
    PutRing(4);
    PutRing(7);
    const EntityController& first = Put(soldier, {-14, 0});
    Step(2);
    ASSERT_TRUE(first.GetCurrentTarget());
    EXPECT_EQ(At(*first.GetCurrentTarget()).x, -7);  // the outer of the two
    EXPECT_TRUE(RunUntilDead(target));
    const auto walls = TagQuery::AllAlive(wall);
    // A ring of radius r has 8r pieces, here 32 and 56. Just one may fall in each, so the soldier
    // has to go on through its breach instead of making a second one.
    EXPECT_EQ(std::ranges::count_if(walls, [](auto& piece) { return !piece->IsDead(); }), 32 + 56 - 2);
}

TEST_F(GroundAI, SoldiersSpreadRoundTheirTarget) {
    const EntityController& target = Put(town_hall, {0, 0});
    std::vector<EntityController*> units;
    for (int i = 0; i < 10; ++i) units.push_back(&Put(i % 2 ? soldier : archer, {-12, 0}));
    // All ten start from one point, so the distances between them at the end come from the
    // spreading. The hall has too much health to fall within these steps.
    Step(80);
    float lowest = 0, highest = 0;
    for (const EntityController* unit : units) {
        EXPECT_LE(Util::GetDistanceFromObjectBoundry(target, *unit), unit->GetAttackRadius() + 0.01f);
        EXPECT_GT(unit->GetTotalDamageDealt(), 0);
        for (const EntityController* other : units) EXPECT_TRUE(unit == other || At(*unit) != At(*other));
        lowest = std::min(lowest, At(*unit).y);
        highest = std::max(highest, At(*unit).y);
    }
    EXPECT_LT(lowest, -0.3f);
    EXPECT_GT(highest, 0.3f);
}

// With the target at the origin, a place is also the direction from the target to the unit, so a
// positive dot product means that the position handed out is on the unit's own side. The slot
// number isn't passed on: the eleven calls repeat one request.
TEST_F(GroundAI, ARangedUnitInRangeStaysOnItsSideOfTheTarget) {
    const EntityController& target = Put(town_hall, {0, 0});
    for (const Vector3 place : {Vector3{-3, 3.01f}, Vector3{3, -3.01f}, Vector3{3, 3}}) {
        const EntityController& unit = Put(archer, place);
        for (int slot = 0; slot < 11; ++slot)
            EXPECT_GT(Vector3::Dot(TroopSpreader::RequestPosition(unit, target, place, 4), place), 0);
    }
}

TEST_F(GroundAI, ArchersShootOverTheWall) {
    const EntityController& target = Put(house, {0, 0});
    PutRing(3);
    const EntityController& unit = Put(archer, {-14, 0});
    EXPECT_TRUE(RunUntilDead(target));
    EXPECT_EQ(DamagedWalls(), 0);
    // The wall at x -3 reaches out to -3.5, so the archer has stayed outside. From there the
    // house's edge at -1.5 is 2 away, within its radius of 4.
    EXPECT_LT(At(unit).x, -3.5f);
}

TEST_F(GroundAI, ARamPassesAnUnguardedHouseForTheWallBeforeTheNextBuilding) {
    DefineAttacker(batteringram, {ground_unit, can_sap}, MELEE + std::string("preferredTarget='building'"));
    EntityController &unguarded = Put(house, {-9, 3}), &guarded = Put(house, {0, 0});
    PutRing(3);
    const EntityController& ram = Put(batteringram, {-13, 3});
    Step(2);
    EXPECT_TRUE(ram.IsAttacking(wall));
    EXPECT_TRUE(RunUntil([this] { return DamagedWalls() > 0; }));
    EXPECT_EQ(Lost(unguarded), 0);

    guarded.UpdateHealth(-1000);  // now no wall guards anything
    const EntityController& second = Put(batteringram, {-13, 3});
    Step(2);
    // The ring still stands, but with the house inside it dead, the same start now leads to the
    // house that was passed over.
    EXPECT_EQ(second.GetCurrentTarget(), &unguarded);
}

TEST_F(GroundAI, ARamAttacksPilesOfGoldOnOneAnotherAndBelowAGate) {
    DefineAttacker(batteringram, {ground_unit, can_sap}, MELEE + std::string("preferredTarget='building'"));
    DefineBuilding(caravan_loot, 1, 100, {building, attackable});
    Put(caravan_loot, {-9, 3}), Put(caravan_loot, {-9, 3});
    const EntityController& first = Put(batteringram, {-13, 3});
    Step(2);
    EXPECT_TRUE(first.IsAttacking(caravan_loot));

    for (const auto& pile : TagQuery::AllAlive(caravan_loot)) pile->UpdateHealth(-1000);
    Put(gate_base, {9, 3}), Put(caravan_loot, {9, 3});
    const EntityController& second = Put(batteringram, {13, 3});
    Step(2);
    EXPECT_NE(second.GetCurrentTarget(), nullptr);
}

TEST_F(GroundAI, ARallyLeadsThroughAWallAndAnOrderOffTheMapIsDropped) {
    const EntityController& target = Put(house, {-15, 10});
    PutRing(8);
    EntityController& unit = Put(soldier, {-12, 0});
    unit.RallyToLocation({0.25f, 0});
    EXPECT_TRUE(RunUntil([&] { return !unit.IsRallying(); }));
    EXPECT_LT(Vector3::Distance(At(unit), {0.25f, 0}), 0.3f);
    // An order that can't be carried out must not leave the soldier waiting: the house falls only
    // if it goes back to fighting by itself.
    unit.RallyToLocation({40, 0});
    EXPECT_TRUE(RunUntilDead(target));
}

TEST_F(GroundAI, ARallyToAPlaceReplacesOneToATarget) {
    EntityController& target = Put(house, {-15, 10});
    PutRing(8);
    EntityController& unit = Put(soldier, {-12, 0});
    unit.RallyToTarget(&target, [] {});
    // These steps let the first order take hold before the second replaces it. The house is the
    // first one's target, so it must stay unharmed.
    Step(3);
    unit.RallyToLocation({0.25f, 0});
    EXPECT_TRUE(RunUntil([&] { return !unit.IsRallying(); }));
    EXPECT_LT(Vector3::Distance(At(unit), {0.25f, 0}), 0.3f);
    EXPECT_EQ(Lost(target), 0);
}

TEST_F(GroundAI, DefendersLeaveByTheirGateAndChaseTheNearestAttacker) {
    PutRing(4, Vector3{0, 4}, gate_base);
    // The guard starts 8 away from the near tank and 12 from the far one. Seen from the gate at
    // (0, 4) it is the other way round, about 8.9 and 8, so the guard must not switch targets on
    // its way out.
    const EntityController &far = Put(decoy_tank, {0, 12}), &near = Put(decoy_tank, {-8, 0});
    const EntityController& guard = Put(defender_soldier, {0, 0});
    ASSERT_TRUE(RunUntil([&] { return std::max(std::abs(At(guard).x), std::abs(At(guard).y)) >= 4; }));
    EXPECT_EQ(FloodCell::At(At(guard)), FloodCell::At({0, 4}));
    const GateHelper& gate = *TagQuery::FirstOfKind(gate_base)->Get<GateHelper>();
    EXPECT_TRUE(gate.IsGateOpen());
    EXPECT_TRUE(RunUntil([&] { return Lost(near) > 0; }));
    EXPECT_EQ(Lost(far), 0);
    EXPECT_FALSE(gate.IsGateOpen());
}

TEST_F(GroundAI, DefendersStayInAClosedRingButShootOverIt) {
    DefineUnit(defender_archer, {defender, attackable, ground_unit}, RANGED);
    PutRing(4);
    // The tank is beyond the wall at -4, yet an archer with a radius of 4 can hit it from about x
    // -2.6, which is inside the ring.
    const EntityController& enemy = Put(decoy_tank, {-6.6f, 0});
    const EntityController &guard = Put(defender_soldier, {2, 2}), &shooter = Put(defender_archer, {2, 0});
    Step(150);
    EXPECT_EQ(At(guard), Vector3(2, 2));
    EXPECT_GT(At(shooter).x, -3.5f);
    EXPECT_GT(Lost(enemy), 0);
}

TEST_F(GroundAI, AConvertedDefenderAttacksTheCityAndComesBackFromItsPoolAsADefender) {
    const EntityController& target = Put(house, {6, 0});
    const EntityController& enemy = Put(decoy_tank, {-1, 0});
    EntityController& guard = Put(defender_soldier, {0, 0});
    Step(3);  // its blow is under way
    guard.DoConvert(0, 1);
    EXPECT_TRUE(RunUntilDead(target));

    // The same object is taken out, reset and entered again, in this order. If the reset left a
    // trace of the conversion, the guard would not turn on the tank, which is an attacker.
    guard.OnRemovedFromSimulation();
    guard.InvalidateRefs();
    guard.Reset();
    guard.SetAttackMode(true);
    Enter(guard);
    EXPECT_TRUE(RunUntil([&] { return guard.GetCurrentTarget() == &enemy; }, 1));
}

TEST_F(GroundAI, ATroopThatIsSwitchedToTheDefenceFightsTheAttackers) {
    // Make leaves the archer outside the simulation, so it has changed sides before it enters. The
    // count below shows that it isn't listed among the attackers.
    EntityController& guard = Make(archer, {0, 0});
    guard.SwitchToDefense();
    Enter(guard);
    const EntityController& attacker = Put(soldier, {-3, 0});
    EXPECT_EQ(TagQuery::All(player_troop).Count(), 1);
    EXPECT_TRUE(RunUntil([&] { return Lost(guard) > 0 && Lost(attacker) > 0; }));
}

TEST_F(GroundAI, ABurstUnitFiresTwoPlainShotsThenThreeQuickOnes) {
    const std::string burst = "burstOnAttackCount='2' numberOfBurstAttacks='3' burstAttackCooldown='0.2'";
    DefineAttacker(machinegun, {ground_unit, uses_extended_soldier_ai, has_burst_attack}, RANGED + burst);
    DefineUnit(defender_machinegun, {defender, ground_unit, uses_extended_soldier_ai, has_burst_attack},
               RANGED + burst);
    const EntityController& target = Put(town_hall, {0, 0});
    EntityController& unit = Put(machinegun, {-4, 0});
    // Ten hits give nine gaps. The two plain shots are 8 steps apart, the burst starts 8 after the
    // second, its other shots follow after 2 each, as 0.2 seconds are rounded up to whole steps,
    // and the cycle starts again.
    EXPECT_THAT(GapsBetweenHits(target, 9), ElementsAre(8, 8, 2, 2, 8, 8, 8, 2, 2));

    unit.UpdateHealth(-1000);
    const EntityController& enemy = Put(decoy_tank, {10, 10});
    Put(defender_machinegun, {12, 10});
    EXPECT_THAT(GapsBetweenHits(enemy, 5), ElementsAre(8, 8, 2, 2, 8));
}

TEST_F(GroundAI, AVolleyFiresAllItsShotsAtTheSpot) {
    DefineAttacker(mrl, {ground_unit, uses_extended_soldier_ai, multi_attack},
                   "damage='10' attackSpeed='3' attackRadius='6' splashRadius='3' multiAttackCount='3' "
                   "multiAttackDelay='0.3'");
    const EntityController& target = Put(town_hall, {0, 0});
    Put(mrl, {-6, 0});
    // The delay of 0.3 seconds becomes 3 steps, and the 3 seconds between volleys run from first
    // shot to first shot: 3 + 3 + 18 makes 24.
    EXPECT_THAT(GapsBetweenHits(target, 5), ElementsAre(3, 3, 18, 3, 3));
}

TEST_F(GroundAI, ParatroopersLandBeforeTheyFight) {
    DefineAttacker(transport, {air_unit}, FLIGHT);
    DefineAttacker(paratrooper, {ground_unit}, RANGED);
    EntityController& target = Put(town_hall, {0, 0});
    EntityController& trooper = Put(paratrooper, {-3, 0});
    const EntityController& guard = Put(defender_soldier, {-6, 0});
    trooper.GetTroopHelper()->GetParatrooperHelper()->DeployFromTransport();
    EXPECT_EQ(At(trooper).z, -6);
    trooper.SetAttackTarget(&target);
    // Height is negative upwards. A fallSpeed of 4 takes 0.5 off the 6 in each step, so the
    // trooper lands on the twelfth. Until then it has no target, although one was set, and the
    // guard has none either.
    Step(11);
    EXPECT_TRUE(trooper.IsFallingParatrooper());
    EXPECT_FALSE(trooper.GetCurrentTarget() || guard.GetCurrentTarget());
    Step();
    EXPECT_FALSE(trooper.IsFallingParatrooper());
    EXPECT_EQ(At(trooper), Vector3(-3, 0, 0));
    EXPECT_TRUE(RunUntil([&] { return trooper.GetTotalDamageDealt() > 0; }, 3));
}

TEST_F(GroundAI, ACommandoSneaksThroughTheGateAndFollowsAnOrder) {
    DefineAttacker(commando, {ground_unit, uses_commando_AI},
                   MELEE + std::string("meleeAttackRadius='1' meleeAttackSpeed='3'"));
    const EntityController &near = Put(house, {-10, 0}), &hall = Put(town_hall, {0, 0});
    PutRing(4, Vector3{0, 4}, gate_base);
    EntityController& unit = Put(commando, {-18, 0});
    Step(2);
    EXPECT_EQ(unit.GetCurrentTarget(), &near);
    unit.AttackType(town_hall);
    EXPECT_TRUE(RunUntil([&] { return Lost(hall) > 0; }));
    EXPECT_EQ(DamagedWalls() + Lost(near), 0);
    // The 24 steps come from the meleeAttackSpeed of 3; the attackSpeed of 1 in MELEE would give
    // 8.
    EXPECT_THAT(GapsBetweenHits(hall, 1), ElementsAre(24));
}

TEST_F(GroundAI, ASpyLeavesWhatIsWalledInUntilThereIsABreach) {
    DefineAttacker(spy, {ground_unit, uses_commando_AI},
                   MELEE + std::string("meleeAttackRadius='1' meleeAttackSpeed='1'"));
    const EntityController &walledIn = Put(house, {0, 0}), &open = Put(house, {-20, 0});
    PutRing(3);
    Put(spy, {-6, 0});
    EXPECT_TRUE(RunUntilDead(open));
    Step(50);
    EXPECT_EQ(DamagedWalls() + Lost(walledIn), 0);
    World::GetWallAt(27, 30)->UpdateHealth(-1000);
    EXPECT_TRUE(RunUntilDead(walledIn));
}

TEST_F(GroundAI, AUnitWithTwoWeaponsPicksOneForEachTarget) {
    DefineAttacker(afv, {ground_unit, uses_extended_soldier_ai, dual_attack}, RANGED,
                   "<dualAttack dualTargetOnly='defender' damage='25' attackSpeed='0.4' attackRadius='3'/>");
    const EntityController &hall = Put(town_hall, {10, 0}), &guard = Put(defender_soldier, {-3, 0});
    Put(afv, {0, 0});
    // The weapon for defenders fires every 0.4 seconds, rounded up to 4 steps, and four hits of 25
    // use up the guard's 100 health. The hall then gets the main weapon: two hits of 10, 8 steps
    // apart.
    EXPECT_THAT(GapsBetweenHits(guard, 3), ElementsAre(4, 4, 4));
    EXPECT_TRUE(guard.IsDead());
    EXPECT_THAT(GapsBetweenHits(hall, 1), ElementsAre(8));
    EXPECT_EQ(Lost(hall), 20);
}

TEST_F(GroundAI, AWagonHealsTheWoundedButNeverAPlane) {
    DefineAttacker(supplywagon, {ground_unit, healer}, RANGED);
    DefineAttacker(fighter, {air_unit}, "turningSpeed='180' flightSpeed='0' minHeight='1'");
    // The plane will be worse hurt than the soldier and is much nearer to the wagon, so it is
    // passed over for what it is and not for its place.
    EntityController &wagon = Put(supplywagon, {0, 0}), &healthy = Put(soldier, {1, 0}),
                     &wounded = Put(soldier, {12, 3}), &plane = Put(fighter, {0, 1});
    wounded.UpdateHealth(-50);
    plane.UpdateHealth(-90);
    EXPECT_TRUE(RunUntil([&] { return Lost(wounded) == 0; }, 20));
    EXPECT_EQ(Lost(plane), 90);

    wagon.ClearTarget();  // as when its patient has changed sides
    healthy.UpdateHealth(-20);
    EXPECT_TRUE(RunUntil([&] { return Lost(healthy) == 0; }, 20));
}

TEST_F(GroundAI, PartnersOfANetworkStackUpToTheCap) {
    const auto effect = [](const char* group) {
        return TextFormat::Format(R"(<troopNetworkEffectAmounts>
            <troopNetworkEffectAmount group='{0}' effectType='tne_attack_boost' percentAmount='10'/>
            </troopNetworkEffectAmounts><troopNetworkEffectCaps>
            <troopNetworkEffectCap effectType='tne_attack_boost' percentAmount='20'/></troopNetworkEffectCaps>)",
                                  group);
    };
    DefineAttacker(cavalry, {ground_unit}, MELEE, effect("none"));
    DefineAttacker(rangedcav, {ground_unit}, RANGED + std::string("troopNetworkTargetTagGroupOther='cavalry'"),
                   effect("cavalry"));
    const EntityController& receiver = Put(cavalry, {0, 0});
    EXPECT_EQ(receiver.TNEDamageBonus(), 0);
    EntityController& founder = Put(rangedcav, {1, 0});
    EXPECT_EQ(receiver.TNEDamageBonus(), 0);  // the founder's stacks go to those who have joined before it
    EntityController* partners[] = {&Put(rangedcav, {2, 0}), &Put(rangedcav, {3, 0}), &Put(rangedcav, {4, 0})};
    EXPECT_EQ(receiver.TNEDamageBonus(), 20);
    // Three partners would add up to 30, which the cap holds at 20, so the first death changes
    // nothing. The other two take away 10 each, since the surviving founder adds nothing for this
    // receiver.
    const float afterDeaths[] = {20, 10, 0};
    for (int i = 0; i < 3; ++i) {
        partners[i]->UpdateHealth(-1000);
        EXPECT_EQ(receiver.TNEDamageBonus(), afterDeaths[i]);
    }
    founder.UpdateHealth(-1000);  // the network ends with it, so the next one founds its own
    Put(rangedcav, {5, 0});
    EXPECT_EQ(receiver.TNEDamageBonus(), 0);
}

TEST_F(GroundAI, AreaSourcesKnowWhoIsInReach) {
    DefineAttacker(spy, {ground_unit, decoy_troop}, "stealth='1'");
    EntityController& tower = Put(house, {0, 0});
    EntityController &atLimit = Put(decoy_tank, {5, 0}), &hidden = Put(spy, {0, 2});
    Put(decoy_tank, {0, -5.001f});
    Put(defender_soldier, {3, 3}).Pause(true);
    AoeManager::RegisterAoeSource(tower, AoeManager::PlayerGround, 0, 5);
    AoeManager::RegisterAoeSource(tower, AoeManager::Everything, 0, 9);  // ignored
    EntityController &twin = Put(decoy_tank, {-3, 0}), &younger = Put(decoy_tank, {3, 0});
    // The flag means opposite things in these calls: with true, the closest receiver leaves out
    // the hidden spy, while the list takes it in. Of the two tanks that are equally near, the one
    // put down first is the closest.
    EXPECT_EQ(AoeManager::GetClosestReceiver(tower, false), &hidden);
    EXPECT_EQ(AoeManager::GetClosestReceiver(tower, true), &twin);
    // The lower limit of 3 leaves out the two tanks at exactly 3, whereas the outer limit of 5
    // still takes in the one at exactly 5.
    EXPECT_EQ(AoeManager::GetClosestReceiverInRange(tower, 3, false), &atLimit);
    EXPECT_THAT(AoeManager::GetReceiversInRange(tower, false), ElementsAre(&atLimit, &twin, &younger));
    // A radius of 9 would also reach the tank at 5.001, so four receivers mean that the second
    // registration had no effect.
    EXPECT_EQ(AoeManager::GetReceiversInRange(tower, true).size(), 4u);
    atLimit.ForcePosition({20, 0});
    // The two tanks at 3 tie again, and for the farthest the later one wins.
    EXPECT_EQ(AoeManager::GetFarthestReceiverInRange(tower, 0, false), &younger);

    tower.isobody->ForcePosition2({15, 15});  // its marks are found all the same
    AoeManager::UnregisterAoeSource(tower);
    EXPECT_FALSE(Util::HasGridCode({0, 0}, World::GridCode::AoeZone));
    EXPECT_FALSE(HasLogged("AOE"));
}

}  // namespace
}  // namespace game
