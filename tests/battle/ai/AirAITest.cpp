/*
 * Checks the flights of planes and helicopters in a simulated battle. Fly takes a unit out of the
 * troop tray and sends it towards a drop point, after which frames run until it has left, hit or
 * healed something. Planes make their sorties and leave the simulation; helicopters stay, go from
 * target to target and obey rallies. What they did is read from the health their targets lost,
 * from positions and, for transports, from the requests for new troops.
 */
#include "battle/ai/AirTroopAI.h"
#include "battle/ai/StageFixture.h"
#include "battle/army/TroopMgr.h"
#include "world/grid/UtilPaths.h"

namespace game {
namespace {

struct AirAI : Stage {
    EntityController& Fly(TagEnum kind, Vector3 dropPoint) {
        TroopMgr::Init();
        TroopMgr::GatherTroopsPredefined({{kind, 1}}, {}, false);  // a plane returns to the tray that it came from
        TroopMgr::RequestActiveTroop(kind);
        // The drop point isn't where the unit appears: it starts at the edge on that side and has
        // the point as its target.
        EntityController& plane = Make(kind, Util::GetPlaneDestination(dropPoint, false));
        plane.SetTargetLocation(dropPoint);
        BattleMgr::OnTroopDeployed(Enter(plane), nullptr);
        return plane;
    }
    bool RunUntilGone(const EntityController& plane) {
        // The limit of 40 keeps a plane that never finds its exit from running on forever.
        return RunUntil([&plane] { return !plane.InSimulation; }, 40);
    }
    static std::string Armed(const char* more) { return std::string(FLIGHT) + "damage='10' " + more; }
};

TEST_F(AirAI, ABomberDropsFiveBombsAndLeavesWhereItCameFrom) {
    DefineAttacker(bomber, {air_unit, bomber_type},
                   Armed("attackSpeed='0.1' bombingRuns='1' bombingDistance='3' splashRadius='20'"));
    const EntityController& target = Put(town_hall, {0, 0});
    const EntityController& plane = Fly(bomber, {-3, 1});
    // No time has passed yet, so this is the starting point: a drop at (-3, 1) brings the plane in
    // from the left at x = -22. Negative z is height.
    EXPECT_EQ(At(plane), Vector3(-22, 1, -6));
    // Gaps lie between hits, so five bombs leave four of them.
    EXPECT_EQ(GapsBetweenHits(target, 9).size() + 1, 5u);
    EXPECT_FALSE(plane.InSimulation);
    EXPECT_LT(At(plane).x, -15);
}

// The middle of the map is where an exit point that isn't set yet would lie.
TEST_F(AirAI, PlanesFinishTheirSortiesFromEveryDirection) {
    DefineAttacker(fighter, {air_unit, fighter_type},
                   Armed("attackSpeed='2' attackRadius='3' strafingRuns='3' strafingDistance='6' splashRadius='1'"));
    DefineAttacker(scout, {air_unit, transport}, Armed("attackRadius='2'"));
    const EntityController& target = Put(town_hall, {0, 0});
    for (const TagEnum kind : {fighter, scout})
        for (const Vector3 drop : {Vector3{0, 0}, {20, 19}, {-20, 3}, {2, -24}, {-10, 10}, {23, -23}}) {
            // The hall is shared by all sorties, so damage is counted from before each one. The
            // fighter must add some every time, the scout none.
            const float before = Lost(target);
            const EntityController& plane = Fly(kind, drop);
            EXPECT_TRUE(RunUntilGone(plane)) << ToText(kind) << " at " << drop.x << ", " << drop.y;
            EXPECT_GT(At(plane).XY().Length(), 15);
            EXPECT_EQ(Lost(target) > before, kind == fighter);
        }
}

TEST_F(AirAI, ATransportDropsItsTroopersOnFreeGround) {
    DefineAttacker(paratrooper, {ground_unit}, RANGED);
    DefineAttacker(transport, {air_unit},
                   Armed("attackRadius='1' deployedUnitName='paratrooper' deployedUnitLevel='1' "
                         "numUnitsDeployedPerUse='4'"));
    const EntityController& target = Put(town_hall, {0, 0});
    EXPECT_TRUE(RunUntilGone(Fly(transport, {0, 1})));
    // The troopers are requests at this stage, not yet entities, so their number, places and
    // target are read from the queue.
    ASSERT_EQ(Main::Context().troopRequests.size(), 4u);
    for (const TroopRequest& request : Main::Context().troopRequests) {
        EXPECT_EQ(request.model->targetUniqueId, target.uniqueId());
        EXPECT_TRUE(AirTroopAI::CanPlaceParatrooper(request.position));
        EXPECT_LT(request.position.XY().Length(), 4);
    }
    EXPECT_FALSE(AirTroopAI::CanPlaceParatrooper({40, 0}));
    // There are more offsets than troopers, 8 for one and 20 for four, so blocked places can be
    // passed over.
    EXPECT_EQ(AirTroopAI::PrecomputeParatrooperDropOffsets(1).size(), 8u);
    EXPECT_EQ(AirTroopAI::PrecomputeParatrooperDropOffsets(4).size(), 20u);
}

TEST_F(AirAI, AnInterceptorFiresOnceAndLeavesAlsoWithoutATarget) {
    DefineUnit(defender_interceptor, {defender, air_unit}, Armed("attackRadius='4' splashRadius='2.9'"));
    DefineAttacker(attack_heli, {heli}, Armed("attackRadius='4'"));
    EntityController &prey = Put(attack_heli, {5, 0}), &beside = Put(attack_heli, {5, 1}),
                     &below = Put(decoy_tank, {5, 0});
    // The second round has no target, and the cast gives both list entries one type. The prey's
    // loss must stay at 10, the damage of the one shot from the first round.
    for (EntityController* target : {&prey, static_cast<EntityController*>(nullptr)}) {
        EntityController& plane = Make(defender_interceptor, {22, 0});
        plane.SetAttackTarget(target);
        EXPECT_TRUE(RunUntilGone(Enter(plane)));
        EXPECT_EQ(Lost(prey), 10);
    }
    // One cell from the prey and within the splash of 2.9, this one takes half the damage. The
    // tank right under the prey is on the ground and takes none.
    EXPECT_EQ(Lost(beside), 5);
    EXPECT_EQ(Lost(below), 0);
}

TEST_F(AirAI, AHelicopterCrossesWallsAndFollowsARally) {
    DefineAttacker(attack_heli, {heli}, Armed("attackSpeed='1' attackRadius='2'"));
    const EntityController &first = Put(house, {0, 0}), &second = Put(house, {15, 0});
    // The ring lies between the helicopter's side and the first house. It must hover over it,
    // stopping at its attack radius of 2 without harming a wall.
    PutRing(6);
    EntityController& unit = Fly(attack_heli, {-15, 0});
    EXPECT_TRUE(RunUntilDead(first));
    EXPECT_NEAR(At(unit).XY().Length(), 2, 0.05f);
    EXPECT_EQ(At(unit).z, -6);
    EXPECT_EQ(DamagedWalls(), 0);

    // The rally draws it away from the second house; once it has arrived the order ends, and it
    // must pick that target by itself.
    unit.RallyToLocation({0, 15});
    EXPECT_TRUE(RunUntil([&] { return !unit.IsRallying(); }));
    EXPECT_LT((At(unit) - Vector3(0, 15)).XY().Length(), 0.3f);
    EXPECT_TRUE(RunUntilDead(second));
}

TEST_F(AirAI, ADefendingHelicopterHuntsAlsoAfterARallyToAPlace) {
    DefineUnit(attack_heli, {heli, defender}, Armed("attackSpeed='1' attackRadius='3'"));
    const EntityController& enemy = Put(decoy_tank, {10, 0});
    EntityController& unit = Put(attack_heli, {0, 0});
    // From (-5, 0) the enemy is 15 away, far beyond the attack radius of 3, so the unit has to
    // leave the rally place on its own to do any damage.
    unit.RallyToLocation({-5, 0});
    EXPECT_TRUE(RunUntil([&] { return At(unit).x < -4.9f; }, 5));
    EXPECT_TRUE(RunUntil([&] { return Lost(enemy) > 0; }, 15));
}

TEST_F(AirAI, ASupplyHelicopterFliesInThenHealsOneAfterTheOther) {
    DefineAttacker(support_heli, {heli, healer}, Armed("attackSpeed='1' attackRadius='2'"));
    // The two soldiers stand more than 15 apart and the radius is 2, so no single spot serves both
    // and the helicopter has to move on after the first.
    EntityController &left = Put(soldier, {-8, 6}), &right = Put(soldier, {3, -5});
    for (EntityController* unit : {&left, &right}) unit->UpdateHealth(-30);
    const EntityController& unit = Fly(support_heli, {-8, 0});
    // It arrives in transport mode and must have changed to healing by the time both are restored.
    EXPECT_EQ(unit.GetTroopHelper()->m_currentHelicopterMode, EHelicopterMode::SupportTransport);
    EXPECT_TRUE(RunUntil([&] { return Lost(left) + Lost(right) == 0; }, 90));
    EXPECT_EQ(unit.GetTroopHelper()->m_currentHelicopterMode, EHelicopterMode::SupportHeal);
}

}  // namespace
}  // namespace game
