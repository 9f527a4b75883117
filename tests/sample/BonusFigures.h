/*
 * Sets up a level 5 city in the duel simulation and offers single numbers of it, of an army and of
 * the player's prices and times as functions without arguments. Some are such functions
 * themselves, others bind a kind and return a Figure, so both can stand in one list. A caller
 * reads a figure, gives a bonus, reads again and compares. For that, figures that change the
 * player, the vault or the cannon for a reading undo the change, and the one over cached health
 * refreshes it first. Place and Remove frame a reading with a building that gives a bonus.
 */
#pragma once

#include <functional>
#include <map>

#include "battle/ai/UnitAI.h"
#include "battle/army/GeneralHelper.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/combat/UnitBonuses.h"
#include "battle/defences/CannonHelper.h"
#include "battle/defences/DefenderFactoryHelper.h"
#include "battle/replay/SpyReportUtils.h"
#include "battle/session/BattleState.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "battle/training/TrainingQueue.h"
#include "battle/training/UtilTraining.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "fights/DuelFixture.h"
#include "progression/library/TechConfig.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/wonders/WonderHelper.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "social/laws/AllianceLawMgr.h"
#include "world/boosts/BoostEffectConfig.h"
#include "world/boosts/BoostHelper.h"
#include "world/boosts/UtilBoosts.h"
#include "world/buildings/BuildingHelper.h"
#include "world/citizens/CitizenHomeHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/land/GoldMineHelper.h"
#include "world/market/MarketRules.h"
#include "world/production/GatherableHelper.h"
#include "world/production/HarvestHelper.h"
#include "world/roads/TollMgr.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/VaultHelper.h"

namespace game {

using Figure = std::function<double()>;

// A city and an army, with the figures that players see of them. Each figure is measured anew with each call.
class BonusFigures : public DuelTest {
  protected:
    using enum TagEnum;
    // Town halls made by Building also get this level; its other kinds stand at level 2.
    static constexpr int LEVEL = 5;
    BonusFigures() {
        // The buildings stand on a grid with steps of 6, seven to a row. The seventh, gold_mine,
        // comes to x = 18; the next step to 24 wraps, so wall starts the second row at (-18, -12).
        // The nineteenth, the vault, ends at (6, -6), which leaves PLACE_OF_GIVER free.
        engine::Vector3 place{-18, -18};
        for (const TagEnum kind :
             {food_mine, caravan, oil_mine, fruit_tree, food_storage, GoldMine, gold_mine, wall, house, town_hall,
              tower_troop, cannon, tower_air, fort, command_post, parliament, road, spell_factory, TagOf("vault")}) {
            Add(kind, place, LEVEL);
            place.x += 6;
            if (place.x > 18) place = {-18, place.y + 6};
        }
        // Readings with and without a bonus are compared for equality, so a reward must come out
        // the same at each call.
        GlobalVars::REWARD_VARIANCE = 0;
        GlobalVars::blessingDamageThreshold = -1;  // loot is refunded from the first damage on
    }
    // These settings are global and outlive the fixture; tests that run later in the same process
    // get the old values back.
    ~BonusFigures() override {
        GlobalVars::REWARD_VARIANCE = m_variance;
        GlobalVars::blessingDamageThreshold = m_refundThreshold;
    }

    // A blessing or a wonder that stands in the city for a while.
    static constexpr engine::Vector3 PLACE_OF_GIVER{0, 4};
    // Puts a building up and its effect in force at once. The caller keeps the returned Unit and
    // hands it to Remove when the measurement is over, or the bonus stays with the owner.
    static Unit Place(TagEnum kind, PlayerModel& owner) {
        const Unit building = EntityFactory::CreateEntityByConfig(kind, owner);
        building->ForcePosition(PLACE_OF_GIVER);
        Main::AddToSimulation(building.Get());
        // New entities wait in a queue. It is emptied here, so that the building is part of the
        // simulation before its boost is applied.
        Main::ProcessAddToSimulationQueueNow();
        // Get gives null for a kind without this helper, and SetWonderState returns early for one
        // that is no wonder, so the same steps serve both sorts of givers.
        if (auto* blessing = building->Get<BoostHelper>()) blessing->TryToApplyBoost();
        SetWonderState(*building, WonderHelper::STATE_FINISHED);
        return building;
    }
    // Takes the effects back first, while the building still stands in the simulation, and the
    // building itself last.
    static void Remove(EntityController& building) {
        if (auto* blessing = building.Get<BoostHelper>()) blessing->RemovePlayerBoost();
        SetWonderState(building, WonderHelper::STATE_CONSTRUCTION);
        Main::RemoveFromSimulation(&building);
    }
    // Sets the state by loading a map that holds nothing but nextState. The stats are applied
    // after that, on the way to construction as well as to finished, so that they are worked out
    // from the new state.
    static void SetWonderState(EntityController& building, const char* state) {
        auto* wonder = building.Get<WonderHelper>();
        if (!wonder) return;
        wonder->LoadObject(JsonValue::MakeMap({{"nextState", state}}));
        wonder->ApplyLibraryDependentStats();
    }

    // The name is looked up at run time, so the compiler does not notice a misspelt one.
    static TagEnum TagOf(const char* name) { return Tag::GetTagFromString(name); }

    // --- figures of the city
    template <class Helper>
    static Helper& HelperOf(TagEnum kind) {
        return *Find(kind)->Get<Helper>();
    }
    // The lambda keeps the kind and finds the building again at each call, so it holds no pointer
    // into the simulation.
    static Figure Harvest(TagEnum kind) {
        return [kind] { return HelperOf<HarvestHelper>(kind).GetMaxResourceRate(); };
    }
    static Figure HarvestRoom(TagEnum kind) {
        return [kind] { return HelperOf<HarvestHelper>(kind).GetMaxResourceAmount(); };
    }
    // The health bonus and the maximum built on it are kept from earlier readings. Both are
    // renewed before the maximum is read, or a bonus given since the last call would not show.
    static Figure Hitpoints(TagEnum building) {
        return [building] {
            HelperOf<BuildingHelper>(building).FindHealthBonus();
            HelperOf<BuildingHelper>(building).ResetCachedMaxHealth();
            return Find(building)->GetMaxHealth();
        };
    }
    static Figure Shot(TagEnum tower) {  // percent
        return [tower] { return HelperOf<CannonHelper>(tower).GetDamageBonus(); };
    }
    // The toll bonus is a fraction; times 100 it has the unit of the promised points, so 0.05
    // reads as 5.
    static double TollBonus() { return 100 * TollMgr::GetTollBonus(); }
    // The road connection lasts for this one reading. Shot(cannon) therefore still measures a
    // cannon without it.
    static double ShotOfCannonOnRoad() {
        auto& helper = HelperOf<CannonHelper>(cannon);
        helper.OnRoadConnectionBuffAdd(false);
        const double bonus = helper.GetDamageBonus();
        helper.OnRoadConnectionBuffRemove(false);
        return bonus;
    }
    // Clearing the flag lets the check run again at each call. The 100 is a base for percentages:
    // with a refund of 10 the figure goes from 100 to 110, while a figure that starts at 0 could
    // not grow by a percentage.
    static double RefundOfLoot() {
        BattleState& battle = BattleMgr::State();
        battle.m_refundGiven = false;
        BattleMgr::DoRefundCheck();
        return 100 + battle.m_boostStorageRefund;
    }
    static Figure RoomOfCommandPost(TagEnum resource) {
        return [resource] { return Find(command_post)->GetMaxResource(resource); };
    }
    static double CitizensOfTownHall() { return HelperOf<CitizenHomeHelper>(town_hall).GetNumCitizensPerHome(); }
    static double GuardsOfTownHall() { return HelperOf<DefenderFactoryHelper>(town_hall).DefenderWaveSize(); }
    // The bonus counts once for each age, so the guards are divided by the defender's age: 10 more
    // guards in age 5 read as 2. The division is one of doubles and keeps fractions.
    static double GuardsOfTownHallPerAge() { return GuardsOfTownHall() / BattleMgr::GetDefenderModel()->GetAge(); }
    static double RecoveryOfGeneral() { return HelperOf<GeneralHelper>(fort).GetGeneralMaxCooldown(general_torvald); }
    static double RoomForTactics() {
        return static_cast<double>(TrainingQueue::Of(Find(spell_factory))->GetHousing().capacity);
    }
    // Times are multiplied by 100 so that a change stands out from the test's tolerance of about
    // 1. A time of 2 that falls by a tenth changes by 0.2, but scaled it goes from 200 to 180.
    static double TimeAtTree() { return 100 * HelperOf<GatherableHelper>(fruit_tree).GetGatherTime(); }
    static double TimeInMine() { return 100 * HelperOf<GoldMineHelper>(GoldMine).GetCollectTime(); }
    // Adds what technologies bring for 1000 fruits to those 1000, so a bonus of 5 percent reads as
    // 1050.
    static double FruitOfTree() {
        const auto& tree = HelperOf<GatherableHelper>(fruit_tree);
        return 1000 + tree.GetTechAmount(1000);
    }
    static double GoldOfMine() { return HelperOf<GoldMineHelper>(GoldMine).GetRewardAmount(); }
    // Oil has a capacity of its own; other resources get the one that food and gold share.
    static Figure VaultOf(TagEnum resource) {
        return [resource] {
            const auto& vault = HelperOf<VaultHelper>(TagOf("vault"));
            return resource == OIL ? vault.GetOilCapacity() : vault.GetFoodGoldCapacity();
        };
    }
    // Adds up the stores that stand at the time of the call, so a giver with the same tag counts
    // while it stands. Resources other than GOLD are looked for in the food stores.
    static Figure RoomInStores(TagEnum resource) {
        return [resource] {
            int room = 0;
            for (const auto& store : TagQuery::All(resource == GOLD ? gold_store : food_store))
                room += store->GetMaxResource(resource);
            return room;
        };
    }
    static double LoadOfVault() {  // of 100 that have lain there long enough
        auto& vault = HelperOf<VaultHelper>(TagOf("vault"));
        // The deposit time lies far in the past, so the interest is due. From a load of 100,
        // interest of 5 percent gives 105, which is 5 points. Reset empties the vault for the next
        // reading.
        vault.LoadObject(
            JsonValue::MakeMap({{"m_storedAmount", 100}, {"m_storedKey", "GOLD"}, {"m_depositTime", -1e9}}));
        const int load = vault.GetAmountAfterInterest();
        vault.Reset();
        return load;
    }

    // --- figures of the army, in percent
    static Figure Damage(TagEnum kind) {
        return [unit = Attacker(kind, {20, 20})] { return UnitBonuses::Damage(*unit->GetTroopHelper()); };
    }
    static Figure Health(TagEnum kind) {
        return [unit = Attacker(kind, {20, 20})] { return UnitBonuses::Health(*unit->GetTroopHelper()); };
    }
    // The lambda copies the function it gets by reference, so a caller may pass a temporary, such
    // as one made from &UnitBonuses::Damage.
    static Figure DefenderFigure(const std::function<double(const TroopHelper&)>& figure) {
        return [figure, unit = Defender(defender_soldier, {10, 10})] { return figure(*unit->GetTroopHelper()); };
    }
    static Figure ExpertDamage(TagEnum kind) {
        return [kind] { return TroopConfig::GetFlatDamageBonus(kind, DEFAULT, 1); };
    }
    static Figure ExpertHealth(TagEnum kind) {
        return [kind] { return TroopConfig::GetFlatHPBonus(kind, DEFAULT, 1); };
    }
    static Figure Duration(TagEnum tactic) {
        return [tactic] { return SpellConfig::GetDurationBonus(tactic, true); };
    }
    static double StrengthOfFieldHospital() { return SpellConfig::GetDamageBonus(trade_heal); }
    // The answer becomes 0 or 1, which suits a bonus of amount 1 that the figure has to become.
    static Figure IsUnlocked(TagEnum general) {
        return [general] { return Main::pm()->IsTroopUnlocked(general); };
    }
    static double TimeBetweenRallies() { return SpellMgr::HelpGetCooldownRemaining(perpetual_rally); }
    static double RoomForDonations() { return Main::pm()->GetExtraDonationCap(); }
    // The 100 gives a percentage something to act on: 10 percent more reads as 110. They are taken
    // away again before the value is returned.
    static double RoomForTroops() {  // in barracks that hold 100
        Main::pm()->AddNonPersistent(TROOPS, 100);
        const double room = TroopMgr::GetTroopCapacityNoWarning(TROOPS);
        Main::pm()->SubtractNonPersistent(TROOPS, 100);
        return room;
    }
    // The soldier is made after the nation and the victory are set. Afterwards the nation's bonus
    // is cleared while the nation is still GERMANY. The player is left with DEFAULT, whatever
    // nation he had before, so the figure is meant for a player without one.
    static double DamageOfGermansAfterAVictory() {
        PlayerModel& player = *Main::pm();
        player.SetNation(GERMANY);
        player.AddNonPersistent(STAT_GERMAN_VICTORY_BONUS_EARNED, 1);
        const double damage = UnitBonuses::Damage(*Attacker(soldier, {20, 20})->GetTroopHelper());
        player.SubtractNonPersistent(STAT_GERMAN_VICTORY_BONUS_EARNED, 1);
        player.TryClearNationBonus();
        player.SetNation(DEFAULT);
        return damage;
    }
    // A new soldier is made at each call, 5 away from PLACE_OF_GIVER, so that a building there
    // that slows attackers can act on him. Times 1000, small changes of speed show beyond the
    // tolerance.
    static double SpeedOfSoldier() {
        const Unit unit = Attacker(soldier, PLACE_OF_GIVER + engine::Vector3{5, 0});
        return 1000 * dynamic_cast<UnitAI&>(unit->GetTroopHelper()->AI()).GetSpeed();
    }
    // Goes through the troops of the configuration, so a new ground troop is measured without a
    // change here. Aircraft and decoys are left out.
    static std::vector<Figure> HealthOfAllOnTheGround() {
        std::vector<Figure> figures;
        for (const auto& [kind, level] : Main::gameConfig().troopMaxLevels)
            if (TroopConfig::GetType(kind) == troop && !TroopConfig::IsAir(kind) &&
                !EntityConfig::Get(kind)->HasTag(decoy_troop))
                figures.push_back(Health(kind));
        return figures;
    }

    // --- prices and times of the player
    static UpgradeHelper& Building(TagEnum kind) {
        // Holds one building for each kind for the rest of the process. They are not added to the
        // simulation, as just their prices and times are asked. The first use of a kind inserts an
        // empty Unit, which is then filled through the reference.
        static std::map<TagEnum, Unit> buildings;
        Unit& building = buildings[kind];
        if (!building) {
            building = EntityFactory::CreateEntityByConfig(kind, *Main::pm());
            building->SetLevel(kind == town_hall ? LEVEL : 2);
        }
        return *building->Get<UpgradeHelper>();
    }
    static Figure Price(TagEnum kind) {
        return [kind] { return Building(kind).GetUpgradeAmount(); };
    }
    static Figure MarketPrice(TagEnum kind) {
        return [kind] { return EntityConfig::Get(kind)->GetMarketCostAmount(); };
    }
    static Figure BuildTime(TagEnum kind) {
        return [kind] { return Building(kind).GetUpgradeTime(); };
    }
    static Figure MarketTime(TagEnum kind) {
        return [kind] { return MarketRules::GetBuildTime(*EntityConfig::Get(kind)); };
    }
    // Takes the first technology whose first cost is in this resource and does not look at further
    // costs. It throws when there is none, so a changed configuration fails with a clear message.
    static const TechConfig& TechPaidIn(TagEnum resource) {
        for (const auto& [id, tech] : Main::gameConfig().techs)
            if (!tech->costDeltas.empty() && tech->costDeltas.front().tag == resource) return *tech;
        throw std::runtime_error("no technology costs " + ToText(resource));
    }
    static const MasterySkillConfig& SkillPaidIn(TagEnum resource) {
        for (const auto& [id, skill] : Main::gameConfig().masterySkills)
            if (skill->GetCostType() == resource) return *skill;
        throw std::runtime_error("no skill costs " + ToText(resource));
    }
    static Figure Students(TagEnum resource) {
        return [resource] { return SkillPaidIn(resource).GetCitizenCostWithBonus(*Main::pm()); };
    }
    static double PriceOfLaw() {
        ResourceEnum resource{};
        return AllianceLawMgr::GetResearchCostWithBonuses(AllianceLaw::AR_LEGAL_COSTS, resource);
    }
    static Figure PriceOfSkill(TagEnum resource) {
        return [resource] { return SkillPaidIn(resource).GetLevelCostAmount(2); };
    }
    static double TimeOfSkill() { return SkillPaidIn(GOLD).GetLevelResearchTimeWithBonus(*Main::pm(), 2); }
    static double TimeOfTechnology() { return TechPaidIn(GOLD).GetTime(true); }
    // Whether the unit is a tactic is decided when the figure is made; the price is asked at each
    // call.
    static Figure Research(TagEnum unit) {  // the price of its last level
        if (SpellConfig::Get(unit)) return [unit] { return SpellMgr::GetUpgradeCostAmount(unit); };
        return [unit] {
            const auto level = TroopConfig::GetLevelConfig(unit, DEFAULT, TroopConfig::GetMaxLevel(unit));
            return TroopConfig::GetResearchCostAmount(unit, *level);
        };
    }
    static Figure ResearchTime(TagEnum unit) {
        if (SpellConfig::Get(unit)) return [unit] { return SpellMgr::GetUpgradeTime(unit); };
        return [unit] { return TroopConfig::GetResearchTime(unit); };
    }
    static double PriceOfFieldHospital() { return SpellMgr::GetBuildCostAmount(trade_heal); }
    static Figure TrainingTime(TagEnum unit) {
        return
            [unit] { return 100 * (SpellConfig::Get(unit) ? SpellMgr::GetBuildTime(unit) : Util::GetBuildTime(unit)); };
    }
    static double PriceOfWonder() {
        static const Unit wonder = EntityFactory::CreateEntityByConfig(wonder_pyramid, *Main::pm());
        return wonder->Get<WonderHelper>()->GetConstructionCost();
    }
    // GetRebate returns a pair whose second part is the amount. A rebate of 20 on a price of 400
    // reads as 5. The leading 100.0 keeps the division from dropping fractions.
    static double RebateOfBuilding() {  // in percent of its price
        const UpgradeHelper& building = Building(temple);
        return 100.0 * building.GetRebate({.isUpgrade = true}).second / building.GetUpgradeAmount();
    }
    // The index counts from 0: Multiplier(2) asks for index 1 and passes 2 as the plain
    // multiplier.
    static Figure Multiplier(int plain) {  // of contributions to laws
        return [plain] { return AllianceLawMgr::GetImprovedMultiplier(static_cast<size_t>(plain - 1), plain); };
    }

    // --- help of allies
    using Allies = AllianceSpeedupRequestUtility;
    static Figure LevelOfHelp(Allies::SpeedupType job) {
        return [job] { return Allies::GetConsumableLevel(job); };
    }
    static Figure NumberOfHelpers(Allies::SpeedupType job) {
        return [job] { return Allies::GetMaxNumAssists(job); };
    }
    // Turns seconds into hours, the unit in which the bonus names its new value: 7200 reads as 2.
    static Figure HoursBetweenHelp(Allies::SpeedupType job) {
        return [job] { return Allies::GetRequestCooldownDurationSeconds(job) / 3600; };
    }

    // --- others
    static double RoomForArtifacts() { return Util::GetBonusArtifactInventory(true); }
    static double DurationOfBlessings() { return Util::GetBoostBlessingDuration(*Main::pm()); }  // in percent
    // An effect of 100 makes the result a percentage: a bonus of 15 turns it into 115.
    static double StrengthOfBlessings() {                                                        // in percent
        BoostEffectConfig effect;
        effect.amount = 100;
        return Util::GetBlessedAmount(*Main::pm(), effect);
    }
    static double IsSpyLevelReached() { return SpyReportUtils::GetSpyTechLevel() > 0; }
    // Stays at 0 until something has been looted, and a percentage of 0 shows nothing; the loot
    // has to be reported to the player first.
    static Figure Loot(TagEnum resource) {
        return [resource] { return Main::pm()->GetResourceLooted(resource); };
    }

  private:
    // Member initializers run before the constructor's body, so these two hold the settings as
    // they were before the body overwrites them.
    const int32_t m_variance = GlobalVars::REWARD_VARIANCE;
    const int32_t m_refundThreshold = GlobalVars::blessingDamageThreshold;
};

}  // namespace game
