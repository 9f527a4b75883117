/*
 * Bonus, price and time formulas of TroopConfig are checked against figures worked out by hand.
 * The fixture defines a dozen troops with equal numbers, so a difference in an answer comes from a
 * troop's id, type and carried tags or from the player's stats. Most tests are tables of cases:
 * Check creates a new player for each and only then runs its question, because the formulas read
 * the current player.
 */
#include "battle/ArmyFixture.h"
#include "world/items/ConsumableConfig.h"

namespace game {
namespace {
namespace TroopFormulas {

using enum TagEnum;
using T = TroopConfig;

struct TroopFormulasTest : ArmyTest {
    // All have the same two levels.
    static std::string Troop(TagEnum id, TagEnum sort, const std::vector<TagEnum>& carried) {
        const std::string values =
            " maxHealth='100' damage='100' attackSpeed='2' attackRadius='10' popValue='30' "
            "multiAttackCount='4' firstDeployInSeconds='10' deployCooldownInSeconds='20' researchCostType='FOOD' ";
        // The carried tags come from Kind, the numbers from the troop element, and both need the
        // same id. Level 1 alone has an original price beside the current one, and the Chinese
        // level 2 is there for the bonuses that depend on a nation.
        return Kind(id, carried) + "<troop maxLevel='2' name='" + ToText(id) + "' type='" + ToText(sort) +
               "' category='" + (id == bomber ? "type_air" : "type_infantry") +
               "'><config level='1' researchTime='3600' researchTimeScale='3' "
               "researchCostAmount='200' originalResearchCostAmount='300'" +
               values + "/><config level='2' researchCostAmount='900'" + values + "/><config level='2' nation='CHINA'" +
               values + "/></troop>";
    }
    // The tags decide which bonuses can reach a troop. Heavytank also carries mrl, scout also
    // carries transport, and apc carries ignore_library_techs, so these three show which of two
    // competing rules wins.
    TroopFormulasTest() {
        Define(Troop(soldier, troop, {soldier, barracks_troop}) + Troop(archer, troop, {barracks_troop}) +
               Troop(decoy_soldier, troop, {barracks_troop, decoy_troop}) + Troop(lightsiege, troop, {}) +
               Troop(heavytank, troop, {oil_barracks_troop, mrl}) + Troop(rangedsiege, troop, {}) +
               Troop(apc, troop, {ignore_library_techs, oil_barracks_troop}) + Troop(general_petra, general, {}) +
               Troop(bomber, troop, {air_unit, air_barracks_troop}) + Troop(transport, troop, {transport}) +
               Troop(scout, troop, {transport, scout}) + Troop(machinegun, troop, {}));
    }
    struct Case {
        Stats stats;
        // A function and not a value, since the answer must be worked out after the case's player
        // exists.
        double (*ask)();
        double expected;
    };
    static void Check(const std::vector<Case>& cases) {
        for (size_t i = 0; i < cases.size(); ++i) {
            // A new player each time keeps the stats of one case out of the next.
            NewPlayer(cases[i].stats);
            EXPECT_NEAR(cases[i].ask(), cases[i].expected, 1e-4) << "case " << i;
        }
    }
};

// The lambda captures nothing, which lets it convert to the plain function pointer in Case. The
// double return type also takes in the questions that answer with whole numbers.
#define ASK(question) []() -> double { return question; }

TEST_F(TroopFormulasTest, EachBonusReachesItsOwnTroops) {
    // Powers of two: the sum says which have counted.
    NewPlayer({{TECH_TROOP_HITPOINT_BONUS, 1},
               {TECH_SOLDIER_HITPOINT_BONUS, 2},
               {TECH_BARRACKS_TROOP_HITPOINT_BONUS, 4},
               {boost_attack_hitpoints, 8},
               {TECH_DECOY_HITPOINT_BONUS, 16},
               {FACTORY_TROOP_HEALTH_BONUS, 32},
               {TECH_APC_HEALTH_BONUS, 64},
               {TECH_AIR_UNIT_HITPOINT_BONUS, 128},
               {TECH_PETRA_HITPOINT_BONUS, 256},
               {TECH_GENERAL_HITPOINT_BONUS, 512},
               {war_barracks_boost_hitpoints, 1024},
               {TECH_APC_SPAWN_HP_BONUS, 2048},
               {TECH_BARRACKS_TROOP_ATTACK_BONUS, 1},
               {boost_attack_damage, 2},
               {TECH_SOLDIER_ATTACK_BONUS, 4},
               {FACTORY_TROOP_ATTACK_BONUS, 8},
               {TECH_APC_ATTACK_BONUS, 16},
               {AIRSTRIP_TROOP_ATTACK_BONUS, 32},
               {TECH_MRL_ATTACK_BONUS, 64},
               {TECH_APC_DEPLOYED_UNIT_ATTACK_BONUS, 128}});
    // Health for the soldier is 1 + 2 + 4 + 8 = 15. The decoy has 1 + 16: its own bonus replaces
    // those for barracks troops and the boost, though it carries barracks_troop. The apc gets just
    // the factory's 32, since ignore_library_techs shuts out the TECH_ bonuses, even its own 64.
    // The bomber gets 128 without the general 1. Damage works alike: heavytank has 8 + 64, the
    // latter through its mrl tag. The 1024 turns up in no sum.
    for (const auto& [kind, healthPercent, damagePercent] : {std::tuple(soldier, 15, 7),
                                                             {archer, 13, 3},
                                                             {decoy_soldier, 17, 3},
                                                             {heavytank, 33, 72},
                                                             {apc, 32, 8},
                                                             {bomber, 128, 32},
                                                             {general_petra, 769, 0}}) {
        EXPECT_EQ(T::GetHealthBonus(kind), healthPercent) << ToText(kind);
        EXPECT_EQ(T::GetDamageBonus(kind), damagePercent) << ToText(kind);
    }
    // The third argument is the troop that brings the soldier along; an apc adds its spawn bonuses
    // to what the soldier has anyway.
    EXPECT_EQ(T::GetHealthBonus(*Main::pm(), soldier, apc), 15 + 2048);
    EXPECT_EQ(T::GetDamageBonus(*Main::pm(), soldier, apc), 7 + 128);
}

TEST_F(TroopFormulasTest, ValuesWithBonuses) {
    // Archer has a Chinese level 2 but no Chinese level 1. The nation's 7 therefore counts at
    // level 2 only, where it replaces the general 3 instead of adding to it.
    const Stats expertise{{EXPERTISE_ARCHER_DAMAGE_BONUS, 3}, {EXPERTISE_ARCHER_CHINA_DAMAGE_BONUS, 7}};
    // The transport bonus is a number of seconds and the scout bonus a percentage. Transport goes
    // from 20 to 20 - 12 = 8, and its first deployment from 10 to -2, which is not raised to 0.
    // Scout gets 20 * 0.75 = 15, so its transport tag does not bring in the 12 as well.
    const Stats deploying{{TECH_TRANSPORT_COOLDOWN_BONUS, 12}, {TECH_SCOUT_DEPLOY_COOLDOWN_BONUS, 25}};
    // A malus stops at -85 percent: damage 100 with -100 leaves 15. Health follows the same limit
    // before the flat expertise is added, 15 + 20 = 35. Heavytank uses the mrl bonus and not its
    // own: 2 * 0.9 = 1.8. An attack speed bonus above 100 percent gives 0, not a negative
    // interval. Range and queue cost change by flat amounts, 10 + 2 and 30 - 5.
    Check({
        {{{TECH_SOLDIER_ATTACK_BONUS, -50}}, ASK(T::GetDamageWithBonuses(soldier, 1)), 50},
        {{{TECH_SOLDIER_ATTACK_BONUS, -100}}, ASK(T::GetDamageWithBonuses(soldier, 1)), 15},
        {{{TECH_SOLDIER_HITPOINT_BONUS, -90}, {EXPERTISE_SOLDIER_HP_BONUS, 20}},
         ASK(T::GetMaxLevelMaxHealthWithBonuses(soldier)),
         35},
        {expertise, ASK(T::GetFlatDamageBonus(archer, CHINA, 1)), 3},
        {expertise, ASK(T::GetFlatDamageBonus(archer, CHINA, 2)), 7},
        {{{TECH_HIGH_EXPLOSIVES_MORTAR_RANGE_BONUS, 2}}, ASK(T::GetAttackRadiusWithBonuses(lightsiege, 1)), 12},
        {{{TECH_MRL_ATTACK_SPEED_BONUS, 10}, {TECH_HEAVYTANK_ATTACK_SPEED_BONUS, 50}},
         ASK(T::GetAttackSpeedWithBonuses(heavytank, 1)),
         1.8},
        {{{TECH_RANGEDSIEGE_ATTACK_SPEED_BONUS, 150}}, ASK(T::GetAttackSpeedWithBonuses(rangedsiege, 1)), 0},
        {deploying, ASK(T::GetFirstDeployInSecondsWithBonuses(*Main::pm(), transport, 1)), -2},
        {deploying, ASK(T::GetDeployCooldownInSecondsWithBonuses(*Main::pm(), transport, 1)), 8},
        {deploying, ASK(T::GetDeployCooldownInSecondsWithBonuses(*Main::pm(), scout, 1)), 15},
        {{{TECH_MACHINE_GUN_MULTIPLIER_BONUS, 2}},
         ASK(T::GetDamageMultiplierWithBonusesForTarget(machinegun, 1, wall)),
         3},
        {{{TECH_SOLDIER_BONUS_DAMAGE_AGAINST_DEFENDER_INFANTRY, 50}},
         ASK(T::GetDamageMultiplierWithBonusesForTarget(soldier, 1, wall)),
         1.5},
        {{{TECH_HEAVY_TANK_POP_BONUS, 5}}, ASK(T::GetQueueCost(heavytank, 1)), 25},
    });
}

TEST_F(TroopFormulasTest, PricesAndTimesOfResearch) {
    // Funding is taken off before the percentage: (1000 - 200) * 0.9 = 720, where the other order
    // would give 700. It applies to the food price and not to oil, and a price of 150 ends at 0.
    const Stats funded{{UNIT_UPGRADE_DISCOUNT, 10}, {military_funding_barracks, 200}};
    // At the top level no research is left: the time is 0, the scale falls back to 1, and the next
    // level stays 2.
    const Stats atTop{{soldier_unlocked, 1}, {soldier_level, 2}};
    // Percentages are added, so 60 + 50 makes a general free, and 15 + 10 turns 3600 seconds into
    // 2700. A locked troop is priced by level 1: 200 instead of the original 300 is 33.3 percent
    // off, shown as 34. Once unlocked it is priced by level 2, which has no original price and so
    // shows 0.
    Check({
        {funded, ASK(T::ApplyResearchCostDiscount(soldier, FOOD, 1000)), 720},
        {funded, ASK(T::ApplyResearchCostDiscount(soldier, OIL, 1000)), 900},
        {funded, ASK(T::ApplyResearchCostDiscount(soldier, FOOD, 150)), 0},
        {{{UNIT_UPGRADE_DISCOUNT, 60}, {TECH_GENERAL_UPGRADE_COST, 50}},
         ASK(T::ApplyResearchCostDiscount(general_petra, FOOD, 1000)),
         0},
        {{{TECH_APC_UPGRADE_COST, 25}}, ASK(T::ApplyResearchCostDiscount(apc, OIL, 1000)), 750},
        {{}, ASK(T::GetResearchCostAmount(lightsiege)), 200},
        {{}, ASK(T::GetResearchCostPercentDiscount(lightsiege)), 34},
        {{{lightsiege_unlocked, 1}}, ASK(T::GetResearchCostAmount(lightsiege)), 900},
        {{{lightsiege_unlocked, 1}}, ASK(T::GetResearchCostPercentDiscount(lightsiege)), 0},
        {{{TECH_ARMORY_RESEARCH_TIME_BONUS, 15}, {TECH_APC_UPGRADE_TIME, 10}}, ASK(T::GetResearchTime(apc)), 2700},
        {{{TECH_ARMORY_RESEARCH_TIME_BONUS, 120}}, ASK(T::GetResearchTime(soldier)), 0},
        {{}, ASK(T::GetResearchTimeScale(lightsiege)), 3},
        {atTop, ASK(T::GetResearchTime(soldier) + T::GetResearchTimeScale(soldier)), 1},
        {atTop, ASK(T::GetNextLevel(soldier)), 2},
    });
}

#undef ASK

TEST_F(TroopFormulasTest, APriceInManualsTakesNoDiscount) {
    // The research cost type names this consumable, and the price comes from its cost entry for
    // the level wanted. Level 5 still matches, so maxLevel is inclusive. The 50 percent discount
    // would have made it 5.
    Main::gameConfig().consumables.push_back(std::make_shared<const ConsumableConfig>(ConsumableConfig::GetByXml(
        Xml("<consumable id='archive_upgrade_wall'><cost amount='10' minLevel='1' maxLevel='5'/></consumable>"))));
    NewPlayer({{UNIT_UPGRADE_DISCOUNT, 50}});
    TroopLevelConfig next;
    next.researchCostType = archive_upgrade_wall;
    next.level = 5;
    EXPECT_EQ(T::GetResearchCostAmount(soldier, next), 10);
}

}  // namespace TroopFormulas
}  // namespace
}  // namespace game
