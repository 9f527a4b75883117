#include <cctype>

#include "battle/army/GeneralHelper.h"
#include "battle/army/TroopConfig.h"
#include "battle/combat/UnitBonuses.h"
#include "battle/defences/DefenderFactoryHelper.h"
#include "battle/session/BattleConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "battle/training/TrainingQueue.h"
#include "battle/training/UtilTraining.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/io/JsonValue.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/nations/NationConfig.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "progression/university/MasteryData.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "sample/BonusFigures.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/laws/AllianceLawMgr.h"
#include "world/boosts/BoostHelper.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/boosts/UtilBoosts.h"
#include "world/citizens/CitizenHomeHelper.h"
#include "world/land/GoldMineHelper.h"
#include "world/production/GatherableHelper.h"
#include "world/roads/TollMgr.h"
#include "world/upgrades/UpgradeConfig.h"

// Players pay for a line like "Garrison towers do 4% more damage". This test gives them each bonus of the sample game,
// and measures whether what the line speaks of changes by what it promises. A new bonus needs a row in List; the
// figures to choose from are in BonusFigures.h.
namespace game {
namespace {

using enum TagEnum;

// How the amount of a bonus changes a figure.
enum class By { Percent, PercentOff, Points, PointsOff, Becomes };
// Whose bonus it is: that of the city under attack, or that of the player at the screen, who attacks it.
enum class Of { City, Player, CityInWar, PlayerInWar };

struct BonusRow {
    TagEnum stat;
    Of owner;
    const char* about;  // words that its texts must have, in small letters
    By by;
    std::vector<Figure> figures;  // each has to change; none: another test measures it
};

// A bonus as the sample game sells it.
struct Promise {
    TagEnum stat;
    std::string source, text;
    int32_t least = 0, most = 0;  // at the first and at the last level
    TagEnum giver = NULL_TAG;     // a blessing, which has to stand in the city
    int32_t vipPoints = 0;        // that bring it in place of a stat
};

class BonusesTest : public BonusFigures {
  protected:
    static std::vector<BonusRow> List();
    static std::vector<Promise> CollectPromises();

    // Gives a bonus while it lives.
    class Given {
      public:
        Given(const Promise& promise, int32_t amount, PlayerModel& owner)
            : m_promise(promise), m_amount(amount), m_owner(owner) {
            if (promise.vipPoints > 0) {
                m_owner.sm.vipData.AddPoints(promise.vipPoints);
            } else if (promise.giver == NULL_TAG) {
                m_owner.AddNonPersistent(promise.stat, amount);
            } else {
                m_building = EntityFactory::CreateEntityByConfig(promise.giver, m_owner);
                m_building->ForcePosition({0, 4});
                Main::AddToSimulation(m_building.Get());
                Main::ProcessAddToSimulationQueueNow();
                m_building->Get<BoostHelper>()->TryToApplyBoost();
                Step();
            }
        }
        ~Given() {
            if (m_promise.vipPoints > 0) {
                m_owner.sm.vipData.AddPoints(-m_promise.vipPoints);
            } else if (!m_building) {
                m_owner.SubtractNonPersistent(m_promise.stat, m_amount);
            } else {
                m_building->Get<BoostHelper>()->RemovePlayerBoost();
                Main::RemoveFromSimulation(m_building.Get());
                Step();
            }
        }

      private:
        const Promise& m_promise;
        int32_t m_amount;
        PlayerModel& m_owner;
        Unit m_building;
    };
};

// clang-format off
std::vector<BonusRow> BonusesTest::List() {
    using enum By;
    using Help = AllianceSpeedupRequestUtility;
    return {
        // --- what the city earns
        {HARVEST_FOOD_BONUS, Of::City, "farm", Percent, {Harvest(food_mine)}},
        {HARVEST_GOLD_BONUS, Of::City, "caravan", Percent, {Harvest(caravan)}},
        {HARVEST_OIL_BONUS, Of::City, "oil wells", Percent, {Harvest(oil_mine)}},
        {food_production_increase, Of::City, "farms", Percent, {Harvest(food_mine)}},
        {gold_production_increase, Of::City, "caravans", Percent, {Harvest(caravan)}},
        {oil_production_increase, Of::City, "wells", Percent, {Harvest(oil_mine)}},
        {food_storage_increase, Of::City, "farms and caravans hold", Percent, {HarvestRoom(food_mine)}},
        {gold_storage_increase, Of::City, "farms and caravans hold", Percent, {HarvestRoom(caravan)}},
        {HUNTING_AND_GATHERING_BONUS, Of::City, "", Percent, {FruitOfTree, GoldOfMine}},
        {TECH_GATHERING_RESOURCE_BONUS, Of::City, "trees and mines", Percent, {FruitOfTree, GoldOfMine}},
        {TECH_GATHERING_TIME_BONUS, Of::City, "trees and mines", PercentOff,
         {[] { return 100 * HelperOf<GatherableHelper>(fruit_tree).GetGatherTime(); },
          [] { return 100 * HelperOf<GoldMineHelper>(GoldMine).GetCollectTime(); }}},
        {TECH_FRUIT_TREE_BONUS, Of::City, "fruit trees", Percent, {FruitOfTree}},
        {TECH_GOLD_MINE_BONUS, Of::City, "gold mines", Percent, {GoldOfMine}},
        {TECH_FRUIT_TREE_MILL_BONUS, Of::Player, "fruit trees near a mill", Percent, {FruitOfTree}},
        {TECH_GOLD_MINE_MARKET_BONUS, Of::Player, "gold mines near a market", Percent, {GoldOfMine}},
        {TOLL_BONUS, Of::City, "toll", Points, {[] { return 100 * TollMgr::GetTollBonus(); }}},
        {TECH_INCREASE_ROAD_GOLD_RATE, Of::City, "piece of road", Points, {&TollMgr::GetTollRate}},
        {TOWN_HALL_CITIZEN_BONUS, Of::City, "citizens", Points, {[] { return HelperOf<CitizenHomeHelper>(town_hall).GetNumCitizensPerHome(); }}},
        {TECH_VAULT_INTEREST, Of::City, "interest", Percent, {&LoadOfVault}},
        {TagOf("TECH_vault_oil_capacity"), Of::City, "oil", Points, {VaultOf(OIL)}},
        {command_foundations_food, Of::City, "command post", Percent, {[] { return Find(command_post)->GetMaxResource(FOOD); }}},
        {command_foundations_gold, Of::City, "command post", Percent, {[] { return Find(command_post)->GetMaxResource(GOLD); }}},
        // --- what defends it
        {TECH_WALL_HITPOINT_BONUS, Of::City, "walls", Percent, {Hitpoints(wall)}},
        {TECH_HOUSE_HITPOINT_BONUS, Of::City, "houses", Percent, {Hitpoints(house)}},
        {TECH_TOWNCENTER_HITPOINT_BONUS, Of::City, "town hall", Percent, {Hitpoints(town_hall)}},
        {TECH_TOWER_HITPOINT_BONUS, Of::City, "garrison towers", Percent, {Hitpoints(tower_troop)}},
        {parliamentary_defenses_health, Of::City, "parliament", Percent, {Hitpoints(parliament)}},
        {TECH_TOWER_ATTACK_BONUS, Of::City, "garrison towers", Points, {Shot(tower_troop)}},
        {TECH_CANNON_ATTACK_BONUS, Of::City, "cannons", Points, {Shot(cannon)}},
        {TECH_TOWER_AIR_ATTACK_BONUS, Of::City, "anti-air towers", Points, {Shot(tower_air)}},
        {BONUS_DEFENDERS_PER_AGE, Of::City, "guards of the town hall", Points, {[] { return HelperOf<DefenderFactoryHelper>(town_hall).DefenderWaveSize() / 3; }}},
        {TECH_GENERAL_RECOVERY_TIME_BONUS, Of::City, "generals recover", PercentOff, {[] { return HelperOf<GeneralHelper>(fort).GetGeneralMaxCooldown(general_torvald); }}},
        // --- the army
        {TECH_SOLDIER_ATTACK_BONUS, Of::Player, "damage", Points, {Damage(soldier)}},
        {TECH_SOLDIER_HITPOINT_BONUS, Of::Player, "hitpoints", Points, {Health(soldier)}},
        {TECH_SOLDIER_SPEED_BONUS, Of::Player, "", Percent, {&SpeedOfSoldier}},
        {TECH_ARCHER_ATTACK_BONUS, Of::Player, "damage", Points, {Damage(archer)}},
        {TECH_ARCHER_HITPOINT_BONUS, Of::Player, "hitpoints", Points, {Health(archer)}},
        {TECH_CAVALRY_HITPOINT_BONUS, Of::Player, "hitpoints", Points, {Health(cavalry)}},
        {TECH_RANGEDSIEGE_ATTACK_BONUS, Of::Player, "catapult", Points, {Damage(rangedsiege)}},
        {TECH_RANGEDSIEGE_HITPOINT_BONUS, Of::Player, "catapult", Points, {Health(rangedsiege)}},
        {TECH_SUPPLYWAGON_HEAL_BONUS, Of::Player, "heals", Points, {Damage(supplywagon)}},
        {TECH_TROOP_HITPOINT_BONUS, Of::Player, "all troops but aircraft", Points, HealthOfAllOnTheGround()},
        {TECH_TACTIC_DURATION, Of::Player, "tactics", Points, {[] { return SpellConfig::GetDurationBonus(trade_lockdown, true); }}},
        {TECH_TACTIC_HEAL_EFFECT_BONUS, Of::Player, "field hospitals", Points, {[] { return SpellConfig::GetDamageBonus(trade_heal); }}},
        {TECH_RALLY_DURATION, Of::Player, "rallies", Points, {[] { return SpellConfig::GetDurationBonus(perpetual_rally, true); }}},
        {TECH_TACTICS_TRAIN_COST, Of::Player, "tactics cost", PercentOff, {[] { return SpellMgr::GetBuildCostAmount(trade_heal); }}},
        {STAT_GERMAN_VICTORY_ATTACK_BONUS, Of::Player, "after a victory", Points, {&DamageOfGermansAfterAVictory}},
        {TRAINING_TIME_REDUCTION, Of::Player, "train troops", PercentOff, {[] { return 100 * Util::GetBuildTime(soldier); }}},
        {BONUS_TROOP_PERCENT, Of::Player, "room for troops", Percent, {&RoomForTroops}},
        {BONUS_SPELLS, Of::City, "room for tactics", Points, {[] { return TrainingQueue::Of(Find(spell_factory))->GetHousing().capacity; }}},
        {STEALING_BONUS, Of::Player, "loot", Percent, {Loot(GOLD), Loot(FOOD), Loot(OIL)}},
        {war_profits_food_bonus, Of::PlayerInWar, "alliance wars", Percent, {Loot(FOOD)}},
        {war_profits_gold_bonus, Of::PlayerInWar, "alliance wars", Percent, {Loot(GOLD)}},
        {TECH_VICTORY_GOLD_BONUS, Of::Player, "victories", Percent, {[] { return GlobalVars::victoryGoldBonus(3, Main::pm(), 1); }}},
        {allied_forces_donation, Of::Player, "donated troops", Points, {[] { return Main::pm()->GetExtraDonationCap(); }}},
        {EXPERTISE_SOLDIER_DAMAGE_BONUS, Of::Player, "", Points, {[] { return TroopConfig::GetFlatDamageBonus(soldier, DEFAULT, 1); }}},
        {EXPERTISE_SOLDIER_HP_BONUS, Of::Player, "", Points, {[] { return TroopConfig::GetFlatHPBonus(soldier, DEFAULT, 1); }}},
        {EXPERTISE_ARCHER_DAMAGE_BONUS, Of::Player, "", Points, {[] { return TroopConfig::GetFlatDamageBonus(archer, DEFAULT, 1); }}},
        {EXPERTISE_ARCHER_HP_BONUS, Of::Player, "", Points, {[] { return TroopConfig::GetFlatHPBonus(archer, DEFAULT, 1); }}},
        {EXPERTISE_CAVALRY_DAMAGE_BONUS, Of::Player, "", Points, {[] { return TroopConfig::GetFlatDamageBonus(cavalry, DEFAULT, 1); }}},
        {EXPERTISE_CAVALRY_HP_BONUS, Of::Player, "", Points, {[] { return TroopConfig::GetFlatHPBonus(cavalry, DEFAULT, 1); }}},
        {TagOf("TECH_LEADER_SARRIK"), Of::Player, "sarrik", Becomes, {}},  // below
        {UNLOCK_GENERAL_ORVANE, Of::Player, "orvane", Becomes, {[] { return Main::pm()->IsTroopUnlocked(general_orvane); }}},
        {TECH_SPY_LEVEL_1, Of::Player, "spies", Becomes, {&IsSpyLevelReached}},
        {TECH_SPY_LEVEL_2, Of::Player, "spies", Becomes, {&IsSpyLevelReached}},
        {TECH_SPY_LEVEL_3, Of::Player, "spies", Becomes, {&IsSpyLevelReached}},
        {BARRACK_TIME_REDUCTION, Of::Player, "barracks", PercentOff, {[] { return 100 * Util::GetBuildTime(soldier); }}},
        {FACTORY_TIME_REDUCTION, Of::Player, "factories", PercentOff, {[] { return 100 * Util::GetBuildTime(heavytank); }}},
        {AIRSTRIP_TIME_REDUCTION, Of::Player, "airstrips", PercentOff, {[] { return 100 * Util::GetBuildTime(fighter); }}},
        {TACTIC_TIME_REDUCTION, Of::Player, "tactics", PercentOff, {[] { return 100 * SpellMgr::GetBuildTime(trade_heal); }}},
        {boost_storage_refund, Of::City, "more than half of your city", Percent, {&RefundOfLoot}},
        {boost_storage_guard, Of::City, "stores", PercentOff, {}},        // stolen.txt
        {WONDER_HERMITAGE_MUSEUM_EXHIBIT, Of::Player, "exhibits", Points, {}},  // MuseumTest
        {TECH_RADAR_CATAPULT_DAMAGE_BONUS, Of::City, "", Points, {&ShotOfCannonOnRoad}},
        {BONUS_DEFENDERS, Of::City, "", Points, {[] { return HelperOf<DefenderFactoryHelper>(town_hall).DefenderWaveSize(); }}},
        {VIP_RETRAIN, Of::Player, "", Becomes, {}},                       // free_retraining.txt
        {TECH_GENERAL_DEFENDER_BONUS, Of::City, "guards", Becomes, {}},   // GeneralsTest
        {TECH_MACHINEGUN_RETINUE, Of::City, "machine gunners", Becomes, {}},
        {TECH_KAVREL_SKILL, Of::Player, "kavrel", Becomes, {}},
        {TECH_LEADER_KAVREL, Of::Player, "kavrel", Becomes, {}},
        {boost_attack_healing, Of::Player, "heal", Points, {}},           // EffectsTest
        {boost_trap_rearm, Of::City, "traps", Becomes, {}},               // tolls_and_blessings.txt
        {terra_cotta_soldier, Of::Player, "swordsmen", Points, {}},       // clay_army.txt
        {terra_cotta_archer, Of::Player, "archers", Points, {}},
        {boost_attack_damage, Of::Player, "barracks troops", Points, {Damage(soldier)}},
        {boost_air_unit_hitpoints, Of::Player, "aircraft", Points, {Health(fighter)}},
        {boost_attack_resources, Of::Player, "loot", Percent, {Loot(GOLD), Loot(FOOD)}},
        {boost_coalition_barracks_troop_attack, Of::PlayerInWar, "barracks troops", Points, {Damage(soldier)}},
        {boost_coalition_barracks_troop_health, Of::PlayerInWar, "barracks troops", Points, {Health(soldier)}},
        {boost_coalition_defensive_building_health, Of::CityInWar, "defenses", Percent, {Hitpoints(tower_troop), Hitpoints(cannon)}},
        {boost_coalition_wall_health, Of::CityInWar, "", Percent, {Hitpoints(wall)}},
        {boost_coalition_defender_attack, Of::CityInWar, "defenders", Points, {DefenderFigure(&UnitBonuses::Damage)}},
        {boost_coalition_defender_health, Of::CityInWar, "defenders", Points, {DefenderFigure(&UnitBonuses::Health)}},
        {boost_harvest_food, Of::City, "you collect more", Percent, {Harvest(food_mine)}},
        {boost_harvest_gold, Of::City, "you collect more", Percent, {Harvest(caravan)}},
        {boost_unit_training_time, Of::Player, "", PercentOff, {[] { return 100 * Util::GetBuildTime(soldier); }}},
        {boost_time_limited_air_training_time, Of::Player, "airstrips", PercentOff, {[] { return 100 * Util::GetBuildTime(fighter); }}},
        {event_boost_mayan_amount, Of::Player, "blessings are stronger", Points, {&StrengthOfBlessings}},
        {event_boost_mayan_duration, Of::Player, "blessings are stronger", Points, {[] { return Util::GetBoostBlessingDuration(*Main::pm()); }}},
        {event_boost_mayan_multiplier, Of::Player, "last longer", Becomes, {&BoostHelper::GetUsesMultiplier}},
        // --- prices and times
        {BUILD_UPGRADE_COST_REDUCTION, Of::Player, "upgrades cost", PercentOff, {Price(temple), Price(town_hall), MarketPrice(temple)}},
        {TECH_UPGRADE_COST_REDUCTION, Of::Player, "upgrades", PercentOff, {Price(food_mine), Price(temple), Price(tower_troop), Price(wall), MarketPrice(temple)}},
        {TECH_AGE_COST_REDUCTION, Of::Player, "", PercentOff, {Price(town_hall)}},
        {UPGRADE_BONUS, Of::Player, "build", PercentOff, {BuildTime(food_mine), BuildTime(temple), MarketTime(temple)}},
        {BUILDING_REBATE_AMOUNT, Of::Player, "building", Points, {[] { return 100.0 * Building(temple).GetRebate(true, 0, false).second / Building(temple).GetUpgradeAmount(); }}},
        {TECH_MUSEUM_UPGRADE_COST, Of::Player, "museum", PercentOff, {Price(museum), MarketPrice(museum)}},
        {TECH_WALL_GATE_UPGRADE_COST, Of::Player, "walls", PercentOff, {Price(wall)}},
        {alliance_gate_cost_reduction, Of::Player, "alliance gate", PercentOff, {Price(alliance_gate), MarketPrice(alliance_gate)}},
        {alliance_gate_time_reduction, Of::Player, "alliance gate", PercentOff, {BuildTime(alliance_gate)}},
        {TagOf("reduce_economy_building_cost"), Of::Player, "economic buildings", PointsOff, {Price(temple), MarketPrice(temple)}},
        {reduce_city_center_upgrade_cost, Of::Player, "", PointsOff, {Price(town_hall)}},
        {WONDER_COST_DISCOUNT, Of::Player, "wonders", PercentOff, {[] { return WonderHelperOf(wonder_pyramid).GetConstructionCost(); }}},
        {TECH_TIME_DISCOUNT, Of::Player, "library researches", PercentOff, {[] { return TechPaidIn(GOLD).GetTime(true); }}},
        {UNIT_UPGRADE_DISCOUNT, Of::Player, "troops", PercentOff, {Research(soldier), Research(general_torvald)}},
        {TECH_ARMORY_RESEARCH_TIME_BONUS, Of::Player, "armory researches", PercentOff, {[] { return TroopConfig::GetResearchTime(soldier); }, [] { return SpellMgr::GetUpgradeTime(trade_heal); }}},
        {military_funding_barracks, Of::Player, "barracks troops", PointsOff, {Research(soldier), Research(archer)}},
        {military_funding_generals, Of::Player, "generals", PointsOff, {Research(general_torvald)}},
        {military_funding_tactics, Of::Player, "tactics", PointsOff, {[] { return SpellMgr::GetUpgradeCostAmount(trade_heal); }}},
        {TagOf("TECH_LEADER_UNIVERSITY_CITIZENS"), Of::Player, "fewer citizens", PointsOff, {Students(GOLD)}},
        {TagOf("TECH_LEADER_UNIVERSITY_FOOD_CITIZENS"), Of::Player, "fewer citizens", PointsOff, {Students(FOOD)}},
        {legal_cost_reduction, Of::Player, "laws cost", PercentOff, {&PriceOfLaw}},
        {increase_legal_contribution_2nd, Of::Player, "multipliers", Becomes, {[] { return AllianceLawMgr::GetImprovedMultiplier(1, 2); }}},
        {increase_legal_contribution_3rd, Of::Player, "multipliers", Becomes, {[] { return AllianceLawMgr::GetImprovedMultiplier(2, 3); }}},
        {increase_legal_contribution_crown, Of::Player, "crowns", Points, {}},  // law_displays.txt
        {food_budget_reduction, Of::Player, "university skills", PercentOff, {PriceOfSkill(FOOD)}},
        {gold_budget_reduction, Of::Player, "university skills", PercentOff, {PriceOfSkill(GOLD)}},
        {TECH_UNIVERSITY_SKILL_GOLD_COST_BONUS, Of::Player, "skills paid in gold", PercentOff, {PriceOfSkill(GOLD)}},
        {TECH_UNIVERSITY_SKILL_RESEARCH_TIME_BONUS, Of::Player, "skills are researched", PercentOff, {[] { return SkillPaidIn(GOLD).GetLevelResearchTimeWithBonus(*Main::pm(), 2); }}},
        {TagOf("alliance_speedup_level_building"), Of::Player, "building", Becomes, {[] { return Help::GetConsumableLevel(Help::SpeedupType::BUILDING); }}},
        {TagOf("alliance_speedup_assist_count_building"), Of::Player, "building", Becomes, {[] { return Help::GetMaxNumAssists(Help::SpeedupType::BUILDING); }}},
        {TagOf("alliance_speedup_cooldown_building"), Of::Player, "building", Becomes, {[] { return Help::GetRequestCooldownDurationSeconds(Help::SpeedupType::BUILDING) / 3600; }}},
        {TagOf("alliance_speedup_level_library"), Of::Player, "library", Becomes, {[] { return Help::GetConsumableLevel(Help::SpeedupType::LIBRARY); }}},
        {TagOf("alliance_speedup_assist_count_library"), Of::Player, "library", Becomes, {[] { return Help::GetMaxNumAssists(Help::SpeedupType::LIBRARY); }}},
        {TagOf("alliance_speedup_cooldown_library"), Of::Player, "library", Becomes, {[] { return Help::GetRequestCooldownDurationSeconds(Help::SpeedupType::LIBRARY) / 3600; }}},
        {TagOf("alliance_speedup_level_university"), Of::Player, "university", Becomes, {[] { return Help::GetConsumableLevel(Help::SpeedupType::UNIVERSITY); }}},
        {TagOf("alliance_speedup_assist_count_university"), Of::Player, "university", Becomes, {[] { return Help::GetMaxNumAssists(Help::SpeedupType::UNIVERSITY); }}},
        {TagOf("alliance_speedup_cooldown_university"), Of::Player, "university", Becomes, {[] { return Help::GetRequestCooldownDurationSeconds(Help::SpeedupType::UNIVERSITY) / 3600; }}},
        {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_1, Of::Player, "room for more artifacts", Points, {&RoomForArtifacts}},
        {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_2, Of::Player, "room for more artifacts", Points, {&RoomForArtifacts}},
        {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_3, Of::Player, "room for more artifacts", Points, {&RoomForArtifacts}},
        {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_4, Of::Player, "room for more artifacts", Points, {&RoomForArtifacts}},
        {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_5, Of::Player, "room for more artifacts", Points, {&RoomForArtifacts}},
    };
}
// clang-format on

std::vector<Promise> BonusesTest::CollectPromises() {
    const GameConfig& config = Main::gameConfig();
    std::vector<Promise> found;
    const auto add = [&found](TagEnum stat, const std::string& source, const std::string& text, int32_t least,
                              int32_t most) {
        found.push_back({stat, source, text, least, most});
    };
    for (const auto& [id, tech] : config.techs)
        for (const DeltaConfig& delta : tech->nonPersistentDeltas)
            if (delta.tag != XP)
                add(delta.tag, "technology " + id, tech->GetFormattedDescriptionText(), delta.amount, delta.amount);
    for (const auto& [id, skill] : config.masterySkills)
        add(skill->target, "skill " + skill->GetDisplayName(), skill->GetDescription(),
            static_cast<int32_t>(skill->GetLevelBonus(1)), static_cast<int32_t>(skill->GetLevelBonus(skill->maxLevel)));
    for (const AllianceLawConfig& law : AllianceLawDataConfig::Current().m_laws)
        for (const TagEnum stat : law.GetAllLevelEffectTags())
            add(stat, "law " + law.GetDisplayName(), law.GetDescription(),
                law.GetCumulativeEffectAmountAtLevel(stat, 1),
                law.GetCumulativeEffectAmountAtLevel(stat, law.GetMaxLevel()));
    for (const auto& nation : config.nations)
        for (const DeltaConfig& delta : nation->nonPersistentPlayerDeltas)
            add(delta.tag, "nation " + ToText(nation->id), Tag::GetTagDescription(delta.tag), delta.amount,
                delta.amount);
    for (const VipBonusConfig::Level& level : config.vipBonusConfig->levels)
        for (const VipBonusConfig::Bonus& bonus : level.bonuses) {
            const auto* display = config.vipBonusConfig->FindDisplay(bonus.tag);
            const auto amount = static_cast<int32_t>(bonus.amount);
            found.push_back({bonus.tag, "VIP", display ? display->GetText(bonus.amount) : "", amount, amount, NULL_TAG,
                             level.points});
        }
    for (const auto& [kind, entity] : config.entities) {
        const auto describe = [&] { return entity->GetDescription(nullptr); };
        if (const auto* boost = entity->boostHelperConfig.Get())
            for (const BoostEffectConfig& effect : boost->GetEffects(1))
                found.push_back({effect.type, ToText(kind), describe(), effect.amount, effect.amount, kind});
        if (const auto* coalition = entity->coalitionHelperConfig.Get())
            for (const BoostEffectConfig& effect : coalition->GetEffects(1))
                add(effect.type, ToText(kind), describe(), effect.amount, effect.amount);
        if (const auto* wonder = entity->wonderHelperConfig.Get())
            for (const TagEnum power : {wonder_player_stat, wonder_road_bonus})
                for (const WonderBonus& bonus : wonder->GetWonderBonus(power))
                    add(bonus.key, ToText(kind), LocMgr::Get(bonus.descriptionID), bonus.amount, bonus.amount);
        if (entity->upgradeHelperConfig)
            for (const UpgradeConfig& level : UpgradeConfigsOf(kind))
                for (const DeltaConfig& delta : level.nonPersistentPlayerDeltas)
                    if (ToText(delta.tag).find("BONUS") != std::string::npos)
                        add(delta.tag, ToText(kind), describe(), delta.amount, delta.amount);
    }
    return found;
}

std::string InSmallLetters(std::string text) {
    for (char& letter : text) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return text;
}

double Expected(By by, double before, int32_t amount) {
    switch (by) {
        case By::Percent:
            return before * (100 + amount) / 100;
        case By::PercentOff:
            return before * (100 - amount) / 100;
        case By::Points:
            return before + amount;
        case By::PointsOff:
            return before - amount;
        case By::Becomes:
            return amount;
    }
    return before;
}

TEST_F(BonusesTest, EachBonusChangesWhatItsTextSpeaksOf) {
    ASSERT_TRUE(Begin());
    for (const TagEnum resource : {GOLD, FOOD, OIL}) Main::pm()->OnResourceLooted(resource, 10'000, false);
    PlayerModel &city = *BattleMgr::GetDefenderModel(), &player = *Main::pm();
    const std::vector<BonusRow> rows = List();
    for (const Promise& promise : CollectPromises()) {
        SCOPED_TRACE(promise.source + ", " + ToText(promise.stat) + ": " + promise.text);
        const auto row = std::ranges::find(rows, promise.stat, &BonusRow::stat);
        if (row == rows.end()) {
            ADD_FAILURE() << "This bonus has no row in the list above.";
            continue;
        }
        EXPECT_NE(InSmallLetters(promise.text).find(row->about), std::string::npos) << "no word of " << row->about;
        const bool isOfCity = row->owner == Of::City || row->owner == Of::CityInWar;
        BattleMgr::GetBattleConfig()->isWorldWar = row->owner == Of::PlayerInWar || row->owner == Of::CityInWar;
        for (const Figure& figure : row->figures)
            for (const int32_t amount : {promise.least, promise.most}) {
                const auto measure = [&](PlayerModel& owner) { return Given(promise, amount, owner), figure(); };
                const double before = figure(), with = measure(isOfCity ? city : player);
                EXPECT_NE(with, before) << amount << " more change nothing";
                EXPECT_NEAR(with, Expected(row->by, before, amount), 1.01) << "from " << before << " by " << amount;
                EXPECT_EQ(figure(), before) << "when the bonus has ended";
                if (promise.giver == NULL_TAG)
                    EXPECT_EQ(measure(isOfCity ? player : city), before) << "when the other player has it";
            }
        BattleMgr::GetBattleConfig()->isWorldWar = false;
    }
}

TEST_F(BonusesTest, TheMasterOfWarBringsAGeneral) {
    EXPECT_FALSE(Main::pm()->IsTroopUnlocked(general_sarrik));
    for (const auto& [id, skill] : Main::gameConfig().masterySkills)
        if (skill->target == TagOf("TECH_LEADER_SARRIK"))
            Main::pm()->sm.Masteries().LoadData(
                JsonValue::MakeMap(
                    {{"researchedSkills",
                      JsonValue::MakeMap({{"a", JsonValue::MakeMap({{"skillId", id}, {"level", 1}})}})}}),
                true);
    EXPECT_TRUE(Main::pm()->IsTroopUnlocked(general_sarrik));
}

}  // namespace
}  // namespace game
