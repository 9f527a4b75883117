/*
 * Plays battles between random armies and random cities and fails when a living attacker does
 * nothing for too long. The constructor defines the kinds; the test then builds the city, drops
 * the army and steps until the houses or the attackers are gone. The city, the landing places and
 * the one rally order are drawn from a single generator seeded with the parameter, so adding or
 * moving a draw changes the battle that a seed stands for.
 */
#include <random>

#include "battle/ai/StageFixture.h"

namespace game {
namespace {

// Mixed armies against random cities with walls, gates and defenders. The parameter is the seed.
struct NobodyIdles : Stage, testing::WithParamInterface<int> {
    static constexpr int PATIENCE = 45;  // steps: the longest attack interval, and the pause after a failed search

    NobodyIdles() {
        const std::string melee = MELEE, ranged = RANGED, flight = FLIGHT;
        DefineAttacker(batteringram, {ground_unit, can_sap}, melee + "preferredTarget='building'");
        DefineAttacker(cavalry, {ground_unit, sneaks_through_gates}, melee + "preferredTarget='defender'");
        DefineAttacker(machinegun, {ground_unit, uses_extended_soldier_ai, has_burst_attack},
                       ranged + "numberOfBurstAttacks='3' burstAttackCooldown='0.2'");
        DefineAttacker(mrl, {ground_unit, uses_extended_soldier_ai, multi_attack},
                       ranged + "splashRadius='3' multiAttackCount='3' multiAttackDelay='0.3'");
        DefineAttacker(commando, {ground_unit, uses_commando_AI},
                       melee +
                           "meleeAttackRadius='1' meleeAttackSpeed='2.5' rangedAttackTarget='defender' "
                           "rangedAttackRadius='3' rangedAttackSpeed='1'");
        DefineAttacker(attack_heli, {heli}, ranged + flight);
        DefineUnit(defender_archer, {defender, attackable, ground_unit}, ranged + "canTargetAirHoverUnits='1'");
    }

    // Both ends are included, so Between(-5, 5) has 11 outcomes. The cast to int comes before low
    // is added, because a negative low would otherwise turn into a huge unsigned number.
    float Between(int low, int high) { return static_cast<float>(low + static_cast<int>(random() % (high - low + 1))); }

    void BuildCity() {
        // Houses 3 wide on every fourth cell keep the lines of the rings free: the one at 4 ends
        // at 5.5 and the one at 8 starts at 6.5, with the inner ring between them.
        for (float x = -12; x <= 12; x += 4)
            for (float y = -12; y <= 12; y += 4)
                if (random() % 3 == 0) Put(house, {x, y});
        for (const int radius : {6, 14})
            if (random() % 4 != 0)
                PutRing(radius, Vector3{static_cast<float>(radius), Between(-5, 5)},
                        random() % 2 ? gate_base : NULL_TAG);
        for (int i = 0; i < 6; ++i) Put(i % 2 ? defender_soldier : defender_archer, {2, Between(-5, 5)});
    }

    void DropArmy() {
        constexpr TagEnum KINDS[] = {soldier, archer, batteringram, cavalry, machinegun, mrl, commando, attack_heli};
        for (int i = 0; i < 24; ++i) {
            // One coordinate is always 18 or -18, so the army starts outside the larger ring at
            // 14.
            const float along = Between(-200, 200) / 10, across = random() % 2 ? 18 : -18;
            army.push_back({&Put(KINDS[i % 8], random() % 2 ? Vector3{along, across} : Vector3{across, along})});
        }
    }

    struct Watched {
        EntityController* unit;
        Vector3 place;
        float dealt = 0;
        int since = 0;
    };
    std::mt19937 random{static_cast<unsigned>(GetParam())};
    std::vector<Watched> army;
};

TEST_P(NobodyIdles, WhileABuildingStands) {
    BuildCity();
    DropArmy();
    const auto anyStands = [](TagEnum tag) {
        return std::ranges::any_of(TagQuery::AllAlive(tag), [](const auto& entity) { return !entity->IsDead(); });
    };
    while (anyStands(house) && anyStands(player_troop)) {
        ASSERT_LT(steps, 1400) << "three minutes have passed";
        if (steps == 60) army[random() % army.size()].unit->RallyToLocation({Between(-20, 20), Between(-20, 20)});
        // The shown action is cleared before the step, so an attack seen after it was set during
        // this step and isn't left over from an earlier one.
        for (Watched& watched : army) watched.unit->currentDisplayAction = TagEnum::idle;
        Step();
        for (Watched& watched : army) {
            const TagEnum shown = watched.unit->currentDisplayAction;
            const bool acts = std::exchange(watched.place, At(*watched.unit)) != watched.place || shown == attack ||
                              shown == attack2 || watched.unit->GetTotalDamageDealt() != watched.dealt;
            watched.dealt = watched.unit->GetTotalDamageDealt();
            // The dead are treated as busy, or they would fail the check below.
            if (acts || watched.unit->IsDead()) watched.since = steps;
            ASSERT_LT(steps - watched.since, PATIENCE)
                << ToText(watched.unit->entityId) << " at " << watched.place.x << ", " << watched.place.y;
        }
    }
    EXPECT_FALSE(HasLogged("no path") || HasLogged("Missing gate"));
}

// The end is exclusive, so the seeds run from 0 to 24.
INSTANTIATE_TEST_SUITE_P(Cities, NobodyIdles, testing::Range(0, 25));

}  // namespace
}  // namespace game
