/*
 * Proves for each artifact modifier in the sample's configuration that exhibiting it moves a
 * figure of the battle in the expected direction. ListEffects pairs a modifier with its owner, a
 * function that reads the figure, and the direction. The test reads the figure, lets Exhibit load
 * a museum with one artifact into the owner, reads again, then empties the museum and expects the
 * first value back. The battle has to be started before any figure is read.
 */
#include "battle/rules/UtilLootBonuses.h"
#include "config/settings/MuseumSettings.h"
#include "core/io/UtilJson.h"
#include "progression/museum/ArtifactConfigs.h"
#include "sample/BonusFigures.h"

namespace game {
namespace {

// What an exhibit changes, and which of the players in a battle exhibits it.
struct ArtifactEffect {
    // The key by which the test finds the row for a configured modifier.
    TagEnum modifier;
    // True if the defender exhibits the artifact, false if the player of Main::pm() does.
    bool isOfCity;
    // Called anew for each reading, so it has to work the value out from the current state and not
    // return one that was stored when the row was made.
    Figure figure;
    // Direction of the figure, not of the benefit: a shorter research time is good for its owner
    // and still has false here.
    bool raises;
};

class ArtifactEffectsTest : public BonusFigures {
  protected:
    // The sample city gets a defender tower and a silo, since the rows for spawn time, defenders
    // and missiles measure them. The war wing has to be on before war exhibits are loaded.
    ArtifactEffectsTest() {
        Add(defender_tower_soldier, {12, -6}, LEVEL);
        Add(tower_silo, {18, -6}, LEVEL);
        GlobalVars::EnableMuseumWarWing = true;
    }
    ~ArtifactEffectsTest() override { GlobalVars::EnableMuseumWarWing = m_hadWarWing; }

    // The record that the server sends, with one exhibit or none.
    static void Exhibit(PlayerModel& owner, int32_t modifier) {
        constexpr int32_t ID = 1, STANDARD = 1 << 24, LEVELS_OF_1 = 0x1041041, PEACE = 1 << 16;
        constexpr int32_t FIRST_OF_WAR = 201;
        const bool isPeace = modifier < FIRST_OF_WAR;
        JsonValue exhibits = JsonValue::MakeList();
        if (modifier > 0)
            exhibits.Append(Util::JsonSerialize(
                JsonValue::MakeList({ID | STANDARD, LEVELS_OF_1, 1 | (isPeace ? PEACE : 0), 1, 0,
                                     modifier | modifier << 16, modifier | modifier << 16, modifier})));
        owner.sm.LoadMuseumData(JsonValue::MakeMap(
            {{"invCap", 20}, {"lastHarvest", 5}, {"artInv", JsonValue::MakeList()}, {"artAct", exhibits}}));
        owner.sm.ReloadMuseumNonPersistentBonuses(!isPeace);
    }

    static Figure PriceOfTech(TagEnum resource) {
        // The resource is captured by value because the function is called long after PriceOfTech
        // has returned.
        return [resource] { return TechPaidIn(resource).GetCostWithBonus().second; };
    }

    // The owner and the side that is measured can differ: an attacker's exhibit weakens the city's
    // towers, and a city's exhibit weakens the soldiers that attack it. Forest clearing is marked
    // MORE although it makes something cheaper, because its figure is the discount and not the
    // price. The bonus on all loot is measured on gold alone.
    static std::vector<ArtifactEffect> ListEffects() {
        constexpr bool CITY = true, ARMY = false, MORE = true, LESS = false;
        return {
            // --- peace
            {artifactMod_IncreasedResources_Farm, CITY, Harvest(food_mine), MORE},
            {artifactMod_IncreasedResources_GoldCaravan, CITY, Harvest(caravan), MORE},
            {artifactMod_IncreasedResources_OilWell, CITY, Harvest(oil_mine), MORE},
            {artifactMod_IncreasedResources_FoodTree, CITY,
             [] { return HelperOf<GatherableHelper>(fruit_tree).GetRewardAmount(); }, MORE},
            {artifactMod_IncreasedResources_GoldMine, CITY, &GoldOfMine, MORE},
            {artifactMod_IncreasedCapacity_Vault, CITY, VaultOf(GOLD), MORE},
            {artifactMod_IncreasedInterest_Vault, CITY, &LoadOfVault, MORE},
            {artifactMod_IncreaseLoot_Gold, ARMY, Loot(GOLD), MORE},
            {artifactMod_IncreaseLoot_Food, ARMY, Loot(FOOD), MORE},
            {artifactMod_IncreaseLoot_Oil, ARMY, Loot(OIL), MORE},
            {artifactMod_IncreaseLoot_AllLoot, ARMY, Loot(GOLD), MORE},
            {artifactMod_ResearchTime_Library, ARMY, &TimeOfTechnology, LESS},
            {artifactMod_ResourceRefund_LibraryGold, ARMY, PriceOfTech(GOLD), LESS},
            {artifactMod_ResourceRefund_LibraryFood, ARMY, PriceOfTech(FOOD), LESS},
            {artifactMod_ResourceRefund_ForestClearing, ARMY,
             [] { return Util::GetExpansionCostDiscountBonus(*Main::pm()); }, MORE},
            {artifactMod_ResourceRefund_DefensiveLoot, CITY, &RefundOfLoot, MORE},
            {artifactMod_IncreaseHealth_AllTowers, CITY, Hitpoints(tower_troop), MORE},
            {artifactMod_IncreaseDamage_AllTowers, CITY, Shot(tower_troop), MORE},
            {artifactMod_IncreaseDamage_Infantry, ARMY, Damage(soldier), MORE},
            {artifactMod_IncreaseHealth_Infantry, ARMY, Health(soldier), MORE},
            {artifactMod_IncreaseDamage_RangedInfantry, ARMY, Damage(archer), MORE},
            {artifactMod_IncreaseHealth_RangedInfantry, ARMY, Health(archer), MORE},
            {artifactMod_IncreaseDamage_HeavyCavalry, ARMY, Damage(cavalry), MORE},
            {artifactMod_IncreaseHealth_HeavyCavalry, ARMY, Health(cavalry), MORE},
            {artifactMod_ReducedCooldown_Rally, ARMY, &TimeBetweenRallies, LESS},
            {artifactMod_ReducedSpawnTime_Defenders, CITY,
             [] { return HelperOf<DefenderFactoryHelper>(defender_tower_soldier).GetSpawnInterval(); }, LESS},
            // --- war
            {artifactMod_IncreaseDamage_BarrackUnits, ARMY, Damage(soldier), MORE},
            {artifactMod_IncreaseHealth_BarrackUnits, ARMY, Health(soldier), MORE},
            {artifactMod_IncreaseDamage_FactoryUnits, ARMY, Damage(heavytank), MORE},
            {artifactMod_IncreaseHealth_FactoryUnits, ARMY, Health(heavytank), MORE},
            {artifactMod_IncreaseDamage_Generals, ARMY, Damage(general_torvald), MORE},
            {artifactMod_IncreaseHealth_Generals, ARMY, Health(general_torvald), MORE},
            {artifactMod_IncreaseDamage_AirstripUnits, ARMY, Damage(fighter), MORE},
            {artifactMod_IncreaseHealth_AirstripUnits, ARMY, Health(fighter), MORE},
            {artifactMod_ReducedDamage_AllEnemyTowers, ARMY, Shot(tower_troop), LESS},
            {artifactMod_ReducedHealth_AllEnemyTowers, ARMY, Hitpoints(tower_troop), LESS},
            {artifactMod_ReducedDamage_Infantry, CITY, Damage(soldier), LESS},
            {artifactMod_ReducedHealth_Infantry, CITY, Health(soldier), LESS},
            {artifactMod_ReducedDamage_HeavyCavalry, CITY, Damage(cavalry), LESS},
            {artifactMod_ReducedHealth_HeavyCavalry, CITY, Health(cavalry), LESS},
            {artifactMod_IncreasedDamage_Defenders, CITY, DefenderFigure(&UnitBonuses::Damage), MORE},
            {artifactMod_IncreasedHealth_Defenders, CITY, DefenderFigure(&UnitBonuses::Health), MORE},
            {artifactMod_IncreaseTime_QuickVictory, ARMY, [] { return Util::GetQuickVictoryTimeBonus(); }, MORE},
            {artifactMod_AllMissiles_DamageBonus, CITY, Shot(tower_silo), MORE},
        };
    }

  private:
    // Member initializers run before the constructor's body, so this keeps the flag as it was
    // before the fixture switched it on.
    const bool m_hadWarWing = GlobalVars::EnableMuseumWarWing;
};

// A modifier that is added to the game needs a row above.
TEST_F(ArtifactEffectsTest, EachModifierChangesWhatItSaysWhileItsArtifactIsExhibited) {
    ASSERT_TRUE(Begin());
    // The loot rows need something to work on: a bonus in percent on no loot would change nothing.
    for (const TagEnum resource : {GOLD, FOOD, OIL}) Main::pm()->OnResourceLooted(resource, 10'000, false);
    const std::vector<ArtifactEffect> effects = ListEffects();
    const auto& modifiers = Main::gameConfig().artifactModifierConfigs;
    // With an empty table the loop below would check nothing and the test would pass.
    ASSERT_GT(modifiers.Count(), 0);
    // Goes through the configuration and not through the rows, so a modifier without a row is
    // noticed, while a row without a modifier is simply not used.
    for (const auto& [id, modifier] : modifiers) {
        SCOPED_TRACE(ToText(modifier->tag));
        const auto effect = std::ranges::find(effects, modifier->tag, &ArtifactEffect::modifier);
        // Has to stop the test, as the next line reads through the iterator.
        ASSERT_NE(effect, effects.end());
        PlayerModel& owner = effect->isOfCity ? *BattleMgr::GetDefenderModel() : *Main::pm();
        const double without = effect->figure();
        Exhibit(owner, id);
        const double change = effect->figure() - without;
        // For a figure that should fall the sign is turned: from 100 to 90 the change is -10 and
        // counts as 10. No change at all fails in both directions.
        EXPECT_GT(effect->raises ? change : -change, 0);
        // Clears the exhibit for the next modifier as well, which may belong to the same owner and
        // affect the same figure. The value must return exactly, without tolerance.
        Exhibit(owner, 0);
        EXPECT_EQ(effect->figure(), without);
    }
}

}  // namespace
}  // namespace game
