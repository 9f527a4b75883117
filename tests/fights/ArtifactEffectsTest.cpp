/*
 * Checks that each artifact modifier in the game's configuration shifts the figure it is meant to
 * shift, in the right direction, and that the figure returns once the exhibit is gone. ListEffects
 * pairs a modifier with a function that measures one figure and with the player who has to own the
 * exhibit. The test walks through the configuration, measures, loads an exhibit through Exhibit,
 * measures again and clears it. The units in the table are created in the running battle, so it
 * has to begin before the list is made.
 */
#include <functional>

#include "battle/combat/UnitBonuses.h"
#include "battle/defences/CannonHelper.h"
#include "battle/defences/DefenderFactoryHelper.h"
#include "battle/rules/UtilLootBonuses.h"
#include "battle/session/BattleState.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/UtilJson.h"
#include "fights/DuelFixture.h"
#include "progression/library/TechConfig.h"
#include "progression/museum/ArtifactConfigs.h"
#include "world/boosts/UtilBoosts.h"
#include "world/buildings/BuildingHelper.h"
#include "world/land/GoldMineHelper.h"
#include "world/production/GatherableHelper.h"
#include "world/production/HarvestHelper.h"
#include "world/upgrades/VaultHelper.h"

namespace game {
namespace {

using Figure = std::function<double()>;

// What an exhibit changes, and which of the players in a battle exhibits it.
struct ArtifactEffect {
    TagEnum modifier;
    // True means that the defender's model gets the exhibit, false the attacking player's.
    bool isOfCity;
    // Computes the value anew on each call, so the same function serves before, during and after
    // the exhibit.
    Figure figure;
    // Tells the direction only; the size of the change is not checked.
    bool raises;
};

class ArtifactEffectsTest : public DuelTest {
  protected:
    using enum TagEnum;
    static constexpr int LEVEL = 5;

    ArtifactEffectsTest() {
        engine::Vector3 place{-18, -18};
        // One building of each kind that a figure below looks up. They stand 6 apart, seven to a
        // row from -18 to 18, so the last two begin a second row at y = -12.
        for (const TagEnum kind : {food_mine, caravan, oil_mine, fruit_tree, GoldMine, tower_troop,
                                   defender_tower_soldier, tower_silo, Vault()}) {
            Add(kind, place, LEVEL);
            place.x += 6;
            if (place.x > 18) place = {-18, place.y + 6};
        }
        GlobalVars::EnableMuseumWarWing = true;
        // Without variance a reward is the same on each call, which the exact comparison at the
        // end of the test needs.
        GlobalVars::REWARD_VARIANCE = 0;
        GlobalVars::blessingDamageThreshold = -1;  // loot is refunded from the first damage on
    }
    ~ArtifactEffectsTest() override {
        // These settings are global and would otherwise carry over into other tests.
        GlobalVars::EnableMuseumWarWing = m_hadWarWing;
        GlobalVars::REWARD_VARIANCE = m_variance;
        GlobalVars::blessingDamageThreshold = m_refundThreshold;
    }

    // The record that the server sends, with one exhibit or none.
    static void Exhibit(PlayerModel& owner, int32_t modifier) {
        // LEVELS_OF_1 sets bits 0, 6, 12, 18 and 24, a 1 in each of five groups of six bits.
        constexpr int32_t ID = 1, STANDARD = 1 << 24, LEVELS_OF_1 = 0x1041041, PEACE = 1 << 16;
        constexpr int32_t FIRST_OF_WAR = 201;
        // Modifiers from 201 on belong to war. The boundary decides both the flag in the record
        // and which bonuses are reloaded below.
        const bool isPeace = modifier < FIRST_OF_WAR;
        JsonValue exhibits = JsonValue::MakeList();
        // A modifier of 0 leaves the list empty, which is how the test takes an exhibit away.
        // Otherwise the record names the modifier in both halves of two numbers: 201 becomes 201 +
        // 201 * 65536 = 13172937.
        if (modifier > 0)
            exhibits.Append(Util::JsonSerialize(
                JsonValue::MakeList({ID | STANDARD, LEVELS_OF_1, 1 | (isPeace ? PEACE : 0), 1, 0,
                                     modifier | modifier << 16, modifier | modifier << 16, modifier})));
        owner.sm.LoadMuseumData(JsonValue::MakeMap(
            {{"invCap", 20}, {"lastHarvest", 5}, {"artInv", JsonValue::MakeList()}, {"artAct", exhibits}}));
        // Loading the data is followed by a reload of the bonuses, so the next figure is measured
        // with the new state. With 0 the flag is false, as for peace.
        owner.sm.ReloadMuseumNonPersistentBonuses(!isPeace);
    }

    template <class Helper>
    static Helper& HelperOf(TagEnum kind) {
        // The building must be one that the constructor placed, since the result of Find is used
        // without a check.
        return *Find(kind)->Get<Helper>();
    }
    static Figure ShotOf(TagEnum tower) {
        // Looks the tower up when the figure is measured, not when the table is made.
        return [tower] { return HelperOf<CannonHelper>(tower).GetDamageBonus(); };
    }
    static Figure HitPointsOf(TagEnum building) {
        return [building] {
            // The health bonus has to be determined again before the maximum is read, because the
            // exhibit has changed since the last time.
            HelperOf<BuildingHelper>(building).FindHealthBonus();
            return Find(building)->GetMaxHealth();
        };
    }
    static Figure DamageOf(const Unit& unit) {
        // Captures the unit by value, as the local variables of ListEffects are gone when the
        // figure is measured.
        return [unit] { return UnitBonuses::Damage(*unit->GetTroopHelper()); };
    }
    static Figure HealthOf(const Unit& unit) {
        return [unit] { return UnitBonuses::Health(*unit->GetTroopHelper()); };
    }
    static const TechConfig& TechPaidIn(TagEnum resource) {
        // Looks at the first cost of each technology only and takes the first match, so repeated
        // calls measure the same one.
        for (const auto& [id, tech] : Main::gameConfig().techs)
            if (!tech->costDeltas.empty() && tech->costDeltas.front().tag == resource) return *tech;
        // A resource without a technology stops the test with a message that names it.
        throw std::runtime_error("no technology costs " + ToText(resource));
    }
    static Figure PriceOfTech(TagEnum resource) {
        return [resource] { return TechPaidIn(resource).GetCostWithBonus().second; };
    }
    static Figure Loot(TagEnum resource) {
        return [resource] { return Main::pm()->GetResourceLooted(resource); };
    }
    static double RefundOfLoot() {
        BattleState& battle = BattleMgr::State();
        // Clears the mark of an earlier refund so that the check runs afresh for each measurement.
        battle.m_refundGiven = false;
        BattleMgr::DoRefundCheck();
        return battle.m_boostStorageRefund;
    }

    // Of 1000 that have lain there long enough.
    static TagEnum Vault() { return Tag::GetTagFromString("vault"); }
    static double LoadOfVault() {
        auto& helper = HelperOf<VaultHelper>(Vault());
        // The deposit time lies far in the past, so that interest has accrued by now.
        helper.LoadObject(
            JsonValue::MakeMap({{"m_storedAmount", 1000}, {"m_storedKey", "GOLD"}, {"m_depositTime", -1e9}}));
        const int load = helper.GetAmountAfterInterest();
        // Empties the vault again so that the deposit doesn't affect the other figures.
        helper.Reset();
        return load;
    }

    // Builds the table that the test searches by modifier. Nothing is measured here; the rows hold
    // functions for later.
    static std::vector<ArtifactEffect> ListEffects() {
        const Unit soldier = Attacker(TagEnum::soldier, {20, 20}), archer = Attacker(TagEnum::archer, {20, 20});
        const Unit rider = Attacker(cavalry, {20, 20}), tank = Attacker(heavytank, {20, 20});
        const Unit plane = Attacker(fighter, {20, 20}), general = Attacker(general_torvald, {20, 20});
        // The guard stands on the defending side, for the modifiers that strengthen the city's own
        // troops.
        const Unit guard = Defender(defender_soldier, {10, 10});
        constexpr bool CITY = true, ARMY = false, MORE = true, LESS = false;
        // Where a modifier weakens the enemy, the owner is the opposite side of the figure. The
        // damage of the troop tower rises with an exhibit of the city and falls with one of the
        // attacker, and soldiers lose damage through an exhibit of the city.
        return {
            // --- peace
            {artifactMod_IncreasedResources_Farm, CITY,
             [] { return HelperOf<HarvestHelper>(food_mine).GetMaxResourceRate(); }, MORE},
            {artifactMod_IncreasedResources_GoldCaravan, CITY,
             [] { return HelperOf<HarvestHelper>(caravan).GetMaxResourceRate(); }, MORE},
            {artifactMod_IncreasedResources_OilWell, CITY,
             [] { return HelperOf<HarvestHelper>(oil_mine).GetMaxResourceRate(); }, MORE},
            {artifactMod_IncreasedResources_FoodTree, CITY,
             [] { return HelperOf<GatherableHelper>(fruit_tree).GetRewardAmount(); }, MORE},
            {artifactMod_IncreasedResources_GoldMine, CITY,
             [] { return HelperOf<GoldMineHelper>(GoldMine).GetRewardAmount(); }, MORE},
            {artifactMod_IncreasedCapacity_Vault, CITY,
             [] { return HelperOf<VaultHelper>(Vault()).GetFoodGoldCapacity(); }, MORE},
            {artifactMod_IncreasedInterest_Vault, CITY, &LoadOfVault, MORE},
            {artifactMod_IncreaseLoot_Gold, ARMY, Loot(GOLD), MORE},
            {artifactMod_IncreaseLoot_Food, ARMY, Loot(FOOD), MORE},
            {artifactMod_IncreaseLoot_Oil, ARMY, Loot(OIL), MORE},
            {artifactMod_IncreaseLoot_AllLoot, ARMY, Loot(GOLD), MORE},
            {artifactMod_ResearchTime_Library, ARMY, [] { return TechPaidIn(GOLD).GetTime(true); }, LESS},
            {artifactMod_ResourceRefund_LibraryGold, ARMY, PriceOfTech(GOLD), LESS},
            {artifactMod_ResourceRefund_LibraryFood, ARMY, PriceOfTech(FOOD), LESS},
            {artifactMod_ResourceRefund_ForestClearing, ARMY,
             [] { return Util::GetExpansionCostDiscountBonus(*Main::pm()); }, MORE},
            {artifactMod_ResourceRefund_DefensiveLoot, CITY, &RefundOfLoot, MORE},
            {artifactMod_IncreaseHealth_AllTowers, CITY, HitPointsOf(tower_troop), MORE},
            {artifactMod_IncreaseDamage_AllTowers, CITY, ShotOf(tower_troop), MORE},
            {artifactMod_IncreaseDamage_Infantry, ARMY, DamageOf(soldier), MORE},
            {artifactMod_IncreaseHealth_Infantry, ARMY, HealthOf(soldier), MORE},
            {artifactMod_IncreaseDamage_RangedInfantry, ARMY, DamageOf(archer), MORE},
            {artifactMod_IncreaseHealth_RangedInfantry, ARMY, HealthOf(archer), MORE},
            {artifactMod_IncreaseDamage_HeavyCavalry, ARMY, DamageOf(rider), MORE},
            {artifactMod_IncreaseHealth_HeavyCavalry, ARMY, HealthOf(rider), MORE},
            {artifactMod_IncreasedDuration_Rally, ARMY,
             [] { return SpellConfig::GetDurationBonus(perpetual_rally, true, Main::pm()); }, MORE},
            {artifactMod_ReducedSpawnTime_Defenders, CITY,
             [] { return HelperOf<DefenderFactoryHelper>(defender_tower_soldier).GetSpawnInterval(); }, LESS},
            // --- war
            {artifactMod_IncreaseDamage_BarrackUnits, ARMY, DamageOf(soldier), MORE},
            {artifactMod_IncreaseHealth_BarrackUnits, ARMY, HealthOf(soldier), MORE},
            {artifactMod_IncreaseDamage_FactoryUnits, ARMY, DamageOf(tank), MORE},
            {artifactMod_IncreaseHealth_FactoryUnits, ARMY, HealthOf(tank), MORE},
            {artifactMod_IncreaseDamage_Generals, ARMY, DamageOf(general), MORE},
            {artifactMod_IncreaseHealth_Generals, ARMY, HealthOf(general), MORE},
            {artifactMod_IncreaseDamage_AirstripUnits, ARMY, DamageOf(plane), MORE},
            {artifactMod_IncreaseHealth_AirstripUnits, ARMY, HealthOf(plane), MORE},
            {artifactMod_ReducedDamage_AllEnemyTowers, ARMY, ShotOf(tower_troop), LESS},
            {artifactMod_ReducedHealth_AllEnemyTowers, ARMY, HitPointsOf(tower_troop), LESS},
            {artifactMod_ReducedDamage_Infantry, CITY, DamageOf(soldier), LESS},
            {artifactMod_ReducedHealth_Infantry, CITY, HealthOf(soldier), LESS},
            {artifactMod_ReducedDamage_HeavyCavalry, CITY, DamageOf(rider), LESS},
            {artifactMod_ReducedHealth_HeavyCavalry, CITY, HealthOf(rider), LESS},
            {artifactMod_IncreasedDamage_Defenders, CITY, DamageOf(guard), MORE},
            {artifactMod_IncreasedHealth_Defenders, CITY, HealthOf(guard), MORE},
            {artifactMod_IncreaseTime_QuickVictory, ARMY, [] { return Util::GetQuickVictoryTimeBonus(); }, MORE},
            {artifactMod_AllMissiles_DamageBonus, CITY, ShotOf(tower_silo), MORE},
        };
    }

  private:
    // Members are initialised before the constructor's body runs, so these hold the settings from
    // before it changes them.
    const bool m_hadWarWing = GlobalVars::EnableMuseumWarWing;
    const int32_t m_variance = GlobalVars::REWARD_VARIANCE;
    const int32_t m_refundThreshold = GlobalVars::blessingDamageThreshold;
};

// A modifier that is added to the game needs a row above.
TEST_F(ArtifactEffectsTest, EachModifierChangesWhatItSaysWhileItsArtifactIsExhibited) {
    ASSERT_TRUE(Begin());
    // Gives the loot bonuses and the refund an amount to work on, since a share of nothing would
    // show no change.
    for (const TagEnum resource : {GOLD, FOOD, OIL}) Main::pm()->OnResourceLooted(resource, 10'000, false);
    const std::vector<ArtifactEffect> effects = ListEffects();
    const auto& modifiers = Main::gameConfig().artifactModifierConfigs;
    // With an empty configuration the loop would check nothing and the test would pass.
    ASSERT_GT(modifiers.Count(), 0);
    for (const auto& [id, modifier] : modifiers) {
        SCOPED_TRACE(ToText(modifier->tag));
        const auto effect = std::ranges::find(effects, modifier->tag, &ArtifactEffect::modifier);
        // A modifier without a row ends the test here, and the trace above names it.
        ASSERT_NE(effect, effects.end());
        // The defender's model stands for the city and the player's own for the army.
        PlayerModel& owner = effect->isOfCity ? *BattleMgr::GetDefenderModel() : *Main::pm();
        // Measured anew for each modifier, so no row relies on a value from an earlier one.
        const double without = effect->figure();
        Exhibit(owner, id);
        const double change = effect->figure() - without;
        // For a figure that should fall, the sign is turned: a change of -5 counts as 5 and
        // passes. No change at all fails in both directions.
        EXPECT_GT(effect->raises ? change : -change, 0);
        Exhibit(owner, 0);
        // Exact equality is intended: the same calculation without the exhibit must give the same
        // bits, and a bonus left behind would distort the modifiers that follow.
        EXPECT_EQ(effect->figure(), without);
    }
}

}  // namespace
}  // namespace game
