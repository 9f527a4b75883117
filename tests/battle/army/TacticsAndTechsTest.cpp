/*
 * Small pieces of XML become tactic and tech definitions here, and the figures derived from them
 * are compared with ones worked out by hand. Define puts the definitions in place, NewPlayer gives
 * the player a set of bonuses, and the queries of SpellConfig, SpellMgr and TechConfig combine the
 * two. The static queries receive neither as an argument, so a test must set up both before it
 * asks.
 */
#include "battle/ArmyFixture.h"
#include "battle/tactics/SpellMgr.h"

namespace game {
namespace {
namespace TacticsAndTechs {

using enum TagEnum;
using TacticsTest = ArmyTest;
using TechsTest = ArmyTest;

// Whole-number fields drop their fraction, so a cooldown of 2.9 gives 2. An unreadable or absent
// single value takes a default that depends on the field: 0 for attackSpeedBonus, 1 for
// falloffRadius and for damageMultiplier.
TEST_F(TacticsTest, ValuesAreCutAndFallBack) {
    Define(R"(<spell name="trade_heal" cooldown="2.9" troopTactic="1"><display radius="4"/>
        <config level="1" buildTime="59.9" upgradeCostAmount="70"><effect damageMultiplier="1.257"/>
          <effect type="summon" attackSpeedBonus="x" falloffRadius="x" summonedTroopKeys="archer,,soldier"/>
        </config><config level="2"/></spell><spell name="trade_decoy"/>)");
    const SpellConfig& tactic = *SpellConfig::Get(trade_heal);
    const SpellLevelConfig& first = *tactic.GetSpellLevel(1);
    EXPECT_EQ(std::tuple(tactic.cooldown, tactic.radius, first.buildTime, first.originalUpgradeCostAmount),
              std::tuple(2, 4, 59, 70));
    // The multiplier is cut to two decimals; rounding 1.257 would give 1.26 instead.
    EXPECT_EQ(first.GetSpellEffects().at(0)->damageMultiplierAmount, 1.25f);
    const SpellEffectConfig& call = *SpellConfig::GetSummonTroopEffect(trade_heal);
    EXPECT_EQ(std::tuple(call.damageMultiplierAmount, call.attackSpeedBonus, call.falloffRadius), std::tuple(1, 0, 1));
    // The empty piece between the two commas yields no troop, and both remaining keys get DEFAULT
    // because no nations are given.
    EXPECT_EQ(call.summonedTroopNations, (std::vector{DEFAULT, DEFAULT}));
    // A level past the end gives the last one, while level 0 gives null, so a caller has to check
    // the pointer.
    EXPECT_EQ(tactic.GetSpellLevel(7)->level, 2);
    EXPECT_FALSE(tactic.GetSpellLevel(0));
    EXPECT_FALSE(SpellConfig::GetSummonTroopEffect(trade_decoy));
    EXPECT_EQ(SpellConfig::GetTroopTactics(Main::gameConfig().spells).size(), 1u);
    // A bad piece inside a list gets no default, unlike a single value: loading fails, and the
    // message leads to the tactic, the level and the attribute.
    EXPECT_THAT(
        FailureOf([] {
            Define("<spell name='trade_heal'><config level='2'><effect summonedTroopAmounts='3,x'/></config></spell>");
        }),
        testing::HasSubstr("tactic trade_heal: level 2: summonedTroopAmounts holds \"x\""));
}

TEST_F(TacticsTest, ResearchChoosesTheEffectsAndStrengthensDecoys) {
    Define(R"(<troop name="decoy_soldier" maxLevel="1"><config level="1" maxHealth="100"/></troop>
        <troop name="decoy_tank" maxLevel="1"><config level="1" maxHealth="500"/></troop>
        <spell name="trade_decoy"><config level="1">
          <effect type="spell_marker" amount="4" decoyTankAmount="1" includeIfResearched="TECH_TACTIC_DAMAGE"/>
          <effect type="spell_marker" amount="3" excludeIfResearched="TECH_TACTIC_DAMAGE"/></config></spell>)");
    // Without the tech the second effect counts: 3 soldiers of 100 health. With it the first one
    // replaces it: 4 * 100 + 1 * 500 = 900, and 50 percent more makes 1350.
    EXPECT_EQ(SpellConfig::GetTotalDecoyHealthAmountWithBonus(1), 300);
    NewPlayer({{TECH_TACTIC_DAMAGE, 1}, {TECH_DECOY_HITPOINT_BONUS, 50}});
    EXPECT_EQ(SpellConfig::GetTotalDecoyHealthAmountWithBonus(1), 1350);
    EXPECT_EQ(SpellConfig::GetTotalDecoyHealthAmountWithBonus(5), 1350) << "beyond the decoys' own levels";

    NewPlayer({{TECH_TACTIC_DURATION, 1},
               {TECH_TACTIC_HEAL_DURATION_BONUS, 2},
               {TECH_RALLY_DURATION, 4},
               {artifactMod_IncreasedDuration_Rally, 8}});
    // The bonus for all tactics applies either way; passing true adds those of the tactic itself,
    // 1 + 2 for the heal and 1 + 4 + 8 for the rally.
    EXPECT_EQ(SpellConfig::GetDurationBonus(trade_heal, false), 1);
    EXPECT_EQ(SpellConfig::GetDurationBonus(trade_heal, true), 3);
    EXPECT_EQ(SpellConfig::GetDurationBonus(perpetual_rally, true), 13);
}

TEST_F(TacticsTest, PricesAndTimes) {
    Define(R"(<spell name="trade_heal"><config level="1" buildCostKey="GOLD" buildCostAmount="999" buildTime="600"/>
        <config level="2" upgradeCostKey="FOOD" upgradeCostAmount="1000" upgradeTime="3600"/></spell>)");
    // Training takes 10 percent off 999 and cuts 899.1 to 899; military funding leaves that price
    // alone. Funding is a flat sum off the upgrade: 1000 - 205 = 795, shown as 20 percent after
    // cutting 20.5. The two time bonuses are added before use, 3600 * 0.75 = 2700, where applying
    // them in turn would give 2736. Results stop at 0 however large the bonus.
    const struct {
        Stats stats;
        int price, upgradePrice, percentOff;
        double upgradeTime;
    } cases[] = {
        {{}, 999, 1000, 0, 3600},
        {{{TECH_TACTICS_TRAIN_COST, 10}, {military_funding_tactics, 1200}}, 899, 0, 100, 3600},
        {{{military_funding_tactics, 205}, {TECH_ARMORY_RESEARCH_TIME_BONUS, 20}, {TECH_TACTICS_UPGRADE_TIME, 5}},
         999,
         795,
         20,
         2700},
        {{{TECH_TACTICS_TRAIN_COST, 120}, {TECH_TACTICS_UPGRADE_COST, 120}, {TECH_TACTICS_UPGRADE_TIME, 120}},
         0,
         0,
         100,
         0},
    };
    const auto answers = [] {
        return std::tuple(SpellMgr::GetBuildCostAmount(trade_heal), SpellMgr::GetUpgradeCostAmount(trade_heal),
                          SpellMgr::GetUpgradePercentDiscount(trade_heal), SpellMgr::GetUpgradeTime(trade_heal));
    };
    for (const auto& c : cases) {
        NewPlayer(c.stats);
        EXPECT_EQ(answers(), std::tuple(c.price, c.upgradePrice, c.percentOff, c.upgradeTime));
    }
    // The player of the last case is still in place, with 120 percent off upgrade times, and
    // training time does not react to it.
    EXPECT_EQ(SpellMgr::GetBuildTime(trade_heal), 600);
    // Level 2 is the top, so there is no next level to price, and it names no build cost of its
    // own.
    NewPlayer().SetSpellLevel(trade_heal, 2);
    EXPECT_EQ(answers(), std::tuple(0, 0, 0, 0));
    EXPECT_EQ(SpellMgr::GetUpgradeCostKey(trade_heal), NULL_TAG);
    EXPECT_EQ(SpellMgr::GetBuildCostKey(NULL_TAG), FOOD);
    EXPECT_TRUE(HasLogged("NULL spell found in spell inventory"));
    EXPECT_TRUE(SpellMgr::IsMaxLevel(trade_decoy)) << "it has no definition";
}

TEST_F(TechsTest, PricesAndTimes) {
    const Stats byKind{
        {TECH_ECONOMIC_TECH_COST, 10}, {TECH_ARMY_TECH_COST, 25}, {artifactMod_ResourceRefund_LibraryGold, 25}};
    // The general discount stops at 85 percent (1000 becomes 150), and a negative one does not
    // raise the price. The prefix of the id picks the other discounts: ep_ takes the economic 10
    // percent, mp_ the army's 25, pp_ neither. The library's gold refund adds its 25 only where
    // the price is in gold, hence 500 for mp_a_b but 899 for the food price.
    const struct {
        const char* id;
        TagEnum paidIn;
        int amount;
        Stats stats;
        int price;
    } cases[] = {{"ep_a_b", GOLD, 1000, {{TECH_COST_DISCOUNT, 120}}, 150},
                 {"ep_a_b", GOLD, 1000, {{TECH_COST_DISCOUNT, -20}}, 1000},
                 {"ep_a_b", FOOD, 999, byKind, 899},
                 {"mp_a_b", GOLD, 1000, byKind, 500},
                 {"pp_a_b", GEMS, 1000, byKind, 1000}};
    TechConfig tech;
    tech.time = 30;
    EXPECT_THAT(FailureOf([&] { tech.GetCostWithBonus(); }), testing::HasSubstr("has no price"));
    for (const auto& c : cases) {
        NewPlayer(c.stats);
        tech.id = c.id;
        // The first delta is the price; the oil behind it must not affect the answer.
        tech.costDeltas = {DeltaConfig::Get(c.paidIn, c.amount), DeltaConfig::Get(OIL, 5)};
        EXPECT_EQ(tech.GetCostWithBonus(), std::pair(c.paidIn, c.price));
    }
    NewPlayer({{TECH_TIME_DISCOUNT, 20}, {artifactMod_ResearchTime_Library, 90}});
    // The stored time is multiplied by 60: 30 * 60 * 0.8 = 1440. Passing true adds the artifact's
    // 90 percent to the 20, and the sum of 110 stops at a time of 0.
    EXPECT_EQ(tech.GetTime(false), 1440);
    EXPECT_EQ(tech.GetTime(true), 0);
}

TEST_F(TechsTest, ADescriptionNamesTheSecondAmountAndTheTroop) {
    Define(R"(<troop name="archer" maxLevel="1"><config level="1" displayNameID="13"/></troop>
        <tech id="mp_a_b"><nonPersistentPlayerDeltas><delta name="XP" amount="50"/><delta name="GOLD" amount="1200"/>
          <delta name="XP" amount="80"/></nonPersistentPlayerDeltas></tech>)");
    const TechConfig& tech = TechConfig::Get("mp_a_b");
    // XP occurs twice among the deltas, and the later amount wins.
    EXPECT_EQ(tech.GetXP(), 80);
    const auto& all = tech.nonPersistentDeltas;
    // {0} stands for the amount of the second delta, so with a single delta the text comes back
    // unchanged. The amount has a thousands separator only when no troop is passed.
    EXPECT_EQ(TechConfig::FormatDescription("+{0}", {all[0]}, NULL_TAG), "+{0}");
    EXPECT_EQ(TechConfig::FormatDescription("+{0}", all, NULL_TAG), "+1,200");
    EXPECT_EQ(TechConfig::FormatDescription("{1} +{0}", all, archer), "<13> +1200");
    EXPECT_EQ(TechConfig::FormatDescription("{1} +{0}", all, defender_siege), " +1200");
    EXPECT_TRUE(HasLogged("Unsupported defender type in TechConfig descriptiondefender_siege"));
    EXPECT_THROW(TechConfig::Get("mp_a_c"), KeyNotFoundError);
}

}  // namespace TacticsAndTechs
}  // namespace
}  // namespace game
