/*
 * Holds the bonuses found in the game's configuration against a table, written by hand, of how
 * they act. CollectPromises yields a Promise for each bonus it finds in technologies, skills,
 * laws, perks, nations, VIP levels and buildings; List says whose a stat is, which words its text
 * needs and how it moves which figures. The main test joins the two by stat, puts the bonus in
 * force for the life of a Given and compares the readings with Expected. Further tests cover
 * market prices under reductions, the page of a healing blessing and a general that comes with a
 * skill.
 */
#include <gmock/gmock.h>

#include <cctype>

#include "battle/session/BattleConfig.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/io/JsonValue.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/nations/NationConfig.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "progression/university/MasteryData.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "sample/BonusFigures.h"
#include "social/alliance/AllianceLevelsConfig.h"
#include "social/laws/AllianceLawConfig.h"
#include "world/boosts/BoostHelper.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/boosts/BoostRows.h"
#include "world/market/MarketItemConfig.h"
#include "world/roads/TollMgr.h"
#include "world/upgrades/UpgradeConfig.h"

// Players pay for a line like "Garrison towers do 4% more damage". This test gives them each bonus of the sample game,
// and measures whether what the line speaks of changes by what it promises. A new bonus needs a row in List; the
// figures to choose from are in BonusFigures.h.
namespace game {
namespace {

using enum TagEnum;

// How the amount of a bonus changes a figure. Elsewhere: another test measures it.
enum class By { Percent, PercentOff, Points, PointsOff, Becomes, Elsewhere };
// Whose bonus it is: that of the city under attack, or that of the player at the screen, who attacks it.
enum class Of { City, Player, CityInWar, PlayerInWar };

// The rows in List fill these members in this order. A row either has figures and a rule to check
// them by, or has none and says Elsewhere; the test checks that the two agree.
struct BonusRow {
    TagEnum stat;
    Of owner;
    const char* about;  // words that its texts must have, in small letters
    By by;
    std::vector<Figure> figures;  // each has to change
};

// A bonus as the sample game sells it.
struct Promise {
    // Finds the row in List. Several promises may share a stat when different sources give it, and
    // each of them is measured by itself.
    TagEnum stat;
    // The source goes into the failure message; the text is what the player reads and has to
    // contain the row's words.
    std::string source, text;
    // Both are the same for a bonus that comes in one size, such as that of a technology.
    int32_t least = 0, most = 0;  // at the first and at the last level
    TagEnum giver = NULL_TAG;     // a blessing or a wonder, which has to stand in the city
    int32_t vipPoints = 0;        // that bring it in place of a stat
};

// List and CollectPromises are members because the figures and helpers they use are protected in
// BonusFigures.
class BonusesTest : public BonusFigures {
  protected:
    static std::vector<BonusRow> List();
    static std::vector<Promise> CollectPromises();

    // Gives a bonus while it lives.
    class Given {
      public:
        // Puts the bonus in force in one of three ways: with VIP points, as a stat, or by a
        // building. The amount matters for the stat alone; points and buildings bring the amounts
        // of their own configuration.
        Given(const Promise& promise, int32_t amount, PlayerModel& owner)
            : m_promise(promise), m_amount(amount), m_owner(owner) {
            // Asked first, because a VIP promise has no giver either and would otherwise be given
            // as a plain stat.
            if (promise.vipPoints > 0) {
                m_owner.sm.vipData.AddPoints(promise.vipPoints);
            } else if (promise.giver == NULL_TAG) {
                m_owner.AddNonPersistent(promise.stat, amount);
            } else {
                m_building = Place(promise.giver, owner);
                // One step of the simulation lets the new building act on the city and its
                // attackers before anything is measured. The destructor takes a step too, so that
                // the effect is gone when it returns.
                Step();
            }
        }
        // Mirrors the constructor branch by branch and takes back exactly what was given, so that
        // gifts can follow one another without adding up.
        ~Given() {
            if (m_promise.vipPoints > 0) {
                m_owner.sm.vipData.AddPoints(-m_promise.vipPoints);
            } else if (!m_building) {
                m_owner.SubtractNonPersistent(m_promise.stat, m_amount);
            } else {
                Remove(*m_building);
                Step();
            }
        }

      private:
        // A reference, so the promise has to outlive this object. In the test it does: the vector
        // that the loop runs over lives until the loop ends.
        const Promise& m_promise;
        int32_t m_amount;
        PlayerModel& m_owner;
        // Stays empty unless a building was placed; the destructor tells the stat from the
        // building by this.
        Unit m_building;
    };
};

// clang-format off
std::vector<BonusRow> BonusesTest::List() {
    using enum By;
    using Job = Allies::SpeedupType;
    // The test takes the first row that has the stat, so a second row for the same stat would have
    // no effect; further figures belong in the existing row. Making the list also makes the
    // attackers and the defenders that its figures hold.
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
        {boost_harvest_food, Of::City, "farms", Percent, {Harvest(food_mine)}},
        {boost_harvest_gold, Of::City, "caravans", Percent, {Harvest(caravan)}},
        {boost_oil_harvest_time, Of::City, "wells", Percent, {Harvest(oil_mine)}},
        {HUNTING_AND_GATHERING_BONUS, Of::City, "", Percent, {FruitOfTree, GoldOfMine}},
        {TECH_GATHERING_RESOURCE_BONUS, Of::City, "trees and mines", Percent, {FruitOfTree, GoldOfMine}},
        {TECH_GATHERING_TIME_BONUS, Of::City, "trees and mines", PercentOff, {TimeAtTree, TimeInMine}},
        {TECH_FRUIT_TREE_BONUS, Of::City, "fruit trees", Percent, {FruitOfTree}},
        {TECH_GOLD_MINE_BONUS, Of::City, "gold mines", Percent, {GoldOfMine}},
        {TECH_FRUIT_TREE_MILL_BONUS, Of::Player, "fruit trees near a mill", Percent, {FruitOfTree}},
        {TECH_GOLD_MINE_MARKET_BONUS, Of::Player, "gold mines near a market", Percent, {GoldOfMine}},
        {TOLL_BONUS, Of::City, "toll", Points, {TollBonus}},
        {boost_toll_bonus, Of::City, "tolls", Points, {TollBonus}},
        {alliance_perk_road_bonus, Of::City, "roads", Points, {TollBonus}},
        {TECH_INCREASE_ROAD_GOLD_RATE, Of::City, "piece of road", Points, {&TollMgr::GetTollRate}},
        {TOWN_HALL_CITIZEN_BONUS, Of::City, "citizens", Points, {CitizensOfTownHall}},
        {TECH_VAULT_INTEREST, Of::City, "interest", Points, {LoadOfVault}},
        {TagOf("TECH_vault_oil_capacity"), Of::City, "oil", Points, {VaultOf(OIL)}},
        {command_foundations_food, Of::City, "command post", Percent, {RoomOfCommandPost(FOOD)}},
        {command_foundations_gold, Of::City, "command post", Percent, {RoomOfCommandPost(GOLD)}},
        {GOLD, Of::City, "gold in store", Points, {RoomInStores(GOLD)}},
        {FOOD, Of::City, "food in store", Points, {RoomInStores(FOOD)}},
        {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_1, Of::Player, "room for more artifacts", Points, {RoomForArtifacts}},
        {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_2, Of::Player, "room for more artifacts", Points, {RoomForArtifacts}},
        {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_3, Of::Player, "room for more artifacts", Points, {RoomForArtifacts}},
        {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_4, Of::Player, "room for more artifacts", Points, {RoomForArtifacts}},
        {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_5, Of::Player, "room for more artifacts", Points, {RoomForArtifacts}},
        {event_boost_mayan_amount, Of::Player, "blessings are stronger", Points, {StrengthOfBlessings}},
        {event_boost_mayan_duration, Of::Player, "blessings are stronger", Points, {DurationOfBlessings}},
        {event_boost_mayan_multiplier, Of::Player, "last longer", Becomes, {&BoostHelper::GetUsesMultiplier}},
        // --- what defends it
        {TECH_WALL_HITPOINT_BONUS, Of::City, "walls", Percent, {Hitpoints(wall)}},
        {TECH_HOUSE_HITPOINT_BONUS, Of::City, "houses", Percent, {Hitpoints(house)}},
        {TECH_TOWNCENTER_HITPOINT_BONUS, Of::City, "town hall", Percent, {Hitpoints(town_hall)}},
        {TECH_TOWER_HITPOINT_BONUS, Of::City, "garrison towers", Percent, {Hitpoints(tower_troop)}},
        {BUILDING_HEALTH_BONUS, Of::City, "all buildings", Percent, {Hitpoints(house), Hitpoints(town_hall), Hitpoints(tower_troop)}},
        {alliance_perk_war_base_building_health, Of::CityInWar, "your buildings", Percent, {Hitpoints(house), Hitpoints(town_hall)}},
        {boost_coalition_defensive_building_health, Of::CityInWar, "defenses", Percent, {Hitpoints(tower_troop), Hitpoints(cannon)}},
        {boost_coalition_wall_health, Of::CityInWar, "", Percent, {Hitpoints(wall)}},
        {TECH_TOWER_ATTACK_BONUS, Of::City, "garrison towers", Points, {Shot(tower_troop)}},
        {TECH_CANNON_ATTACK_BONUS, Of::City, "batteries", Points, {Shot(cannon)}},
        {TECH_RADAR_CATAPULT_DAMAGE_BONUS, Of::City, "", Points, {ShotOfCannonOnRoad}},
        {TECH_TOWER_AIR_ATTACK_BONUS, Of::City, "anti-air towers", Points, {Shot(tower_air)}},
        {BONUS_DEFENDERS, Of::City, "", Points, {GuardsOfTownHall}},
        {BONUS_DEFENDERS_PER_AGE, Of::City, "guards of the town hall", Points, {GuardsOfTownHallPerAge}},
        {boost_coalition_defender_attack, Of::CityInWar, "defenders", Points, {DefenderFigure(&UnitBonuses::Damage)}},
        {boost_coalition_defender_health, Of::CityInWar, "defenders", Points, {DefenderFigure(&UnitBonuses::Health)}},
        {TECH_GENERAL_RECOVERY_TIME_BONUS, Of::City, "generals recover", PercentOff, {RecoveryOfGeneral}},
        {SLOW, Of::City, "slows attackers", PercentOff, {SpeedOfSoldier}},
        {boost_storage_refund, Of::City, "more than a tenth of your city", Percent, {RefundOfLoot}},
        // --- what attacks others
        {TECH_SOLDIER_ATTACK_BONUS, Of::Player, "damage", Points, {Damage(soldier)}},
        {TECH_SOLDIER_HITPOINT_BONUS, Of::Player, "hitpoints", Points, {Health(soldier)}},
        {TECH_SOLDIER_SPEED_BONUS, Of::Player, "", Percent, {SpeedOfSoldier}},
        {TECH_ARCHER_ATTACK_BONUS, Of::Player, "damage", Points, {Damage(archer)}},
        {TECH_ARCHER_HITPOINT_BONUS, Of::Player, "hitpoints", Points, {Health(archer)}},
        {TECH_CAVALRY_HITPOINT_BONUS, Of::Player, "hitpoints", Points, {Health(cavalry)}},
        {TECH_RANGEDSIEGE_ATTACK_BONUS, Of::Player, "catapult", Points, {Damage(rangedsiege)}},
        {TECH_RANGEDSIEGE_HITPOINT_BONUS, Of::Player, "catapult", Points, {Health(rangedsiege)}},
        {TECH_SUPPLYWAGON_HEAL_BONUS, Of::Player, "heals", Points, {Damage(supplywagon)}},
        {TECH_TROOP_HITPOINT_BONUS, Of::Player, "all troops but aircraft", Points, HealthOfAllOnTheGround()},
        {STAT_GERMAN_VICTORY_ATTACK_BONUS, Of::Player, "after a victory", Points, {DamageOfGermansAfterAVictory}},
        {EXPERTISE_SOLDIER_DAMAGE_BONUS, Of::Player, "", Points, {ExpertDamage(soldier)}},
        {EXPERTISE_SOLDIER_HP_BONUS, Of::Player, "", Points, {ExpertHealth(soldier)}},
        {EXPERTISE_ARCHER_DAMAGE_BONUS, Of::Player, "", Points, {ExpertDamage(archer)}},
        {EXPERTISE_ARCHER_HP_BONUS, Of::Player, "", Points, {ExpertHealth(archer)}},
        {EXPERTISE_CAVALRY_DAMAGE_BONUS, Of::Player, "", Points, {ExpertDamage(cavalry)}},
        {EXPERTISE_CAVALRY_HP_BONUS, Of::Player, "", Points, {ExpertHealth(cavalry)}},
        {boost_attack_damage, Of::Player, "barracks troops", Points, {Damage(soldier)}},
        {boost_air_unit_hitpoints, Of::Player, "aircraft", Points, {Health(fighter)}},
        {boost_coalition_barracks_troop_attack, Of::PlayerInWar, "barracks troops", Points, {Damage(soldier)}},
        {boost_coalition_barracks_troop_health, Of::PlayerInWar, "barracks troops", Points, {Health(soldier)}},
        {TECH_TACTIC_DURATION, Of::Player, "tactics", Points, {Duration(trade_lockdown)}},
        {TECH_TACTIC_HEAL_EFFECT_BONUS, Of::Player, "field hospitals", Points, {StrengthOfFieldHospital}},
        {TECH_RALLY_COOLDOWN, Of::Player, "seconds sooner", PointsOff, {TimeBetweenRallies}},
        {alliance_perk_war_troop_damage, Of::PlayerInWar, "your troops", Points, {Damage(soldier)}},
        {alliance_perk_war_troop_hp, Of::PlayerInWar, "your troops", Points, {Health(soldier)}},
        {alliance_perk_donate_cap, Of::Player, "donated troops", Points, {RoomForDonations}},
        {BONUS_TROOP_PERCENT, Of::Player, "room for troops", Percent, {RoomForTroops}},
        {BONUS_SPELLS, Of::City, "room for tactics", Points, {RoomForTactics}},
        {allied_forces_donation, Of::Player, "donated troops", Points, {RoomForDonations}},
        {UNLOCK_GENERAL_ORVANE, Of::Player, "orvane", Becomes, {IsUnlocked(general_orvane)}},
        {TECH_SPY_LEVEL_1, Of::Player, "spies", Becomes, {IsSpyLevelReached}},
        {TECH_SPY_LEVEL_2, Of::Player, "spies", Becomes, {IsSpyLevelReached}},
        {TECH_SPY_LEVEL_3, Of::Player, "spies", Becomes, {IsSpyLevelReached}},
        // --- what they bring home
        {STEALING_BONUS, Of::Player, "loot", Percent, {Loot(GOLD), Loot(FOOD), Loot(OIL)}},
        {boost_attack_resources, Of::Player, "loot", Percent, {Loot(GOLD), Loot(FOOD)}},
        {war_profits_food_bonus, Of::PlayerInWar, "alliance wars", Percent, {Loot(FOOD)}},
        {war_profits_gold_bonus, Of::PlayerInWar, "alliance wars", Percent, {Loot(GOLD)}},
        {alliance_perk_war_food_gold_oil, Of::PlayerInWar, "alliance wars", Percent, {Loot(GOLD), Loot(FOOD), Loot(OIL)}},
        // --- prices
        {BUILD_UPGRADE_COST_REDUCTION, Of::Player, "upgrades cost", PercentOff, {Price(temple), Price(town_hall), MarketPrice(temple)}},
        {TECH_UPGRADE_COST_REDUCTION, Of::Player, "upgrades", PercentOff, {Price(food_mine), Price(temple), Price(tower_troop), Price(wall), MarketPrice(temple)}},
        {TECH_AGE_COST_REDUCTION, Of::Player, "", PercentOff, {Price(town_hall)}},
        {TECH_TOWNCENTER_UPGRADE_COST, Of::Player, "", PercentOff, {Price(town_hall)}},
        {TECH_MUSEUM_UPGRADE_COST, Of::Player, "museum", PercentOff, {Price(museum), MarketPrice(museum)}},
        {TECH_WALL_GATE_UPGRADE_COST, Of::Player, "walls", PercentOff, {Price(wall)}},
        {alliance_gate_cost_reduction, Of::Player, "alliance gate", PercentOff, {Price(alliance_gate), MarketPrice(alliance_gate)}},
        {WONDER_COST_DISCOUNT, Of::Player, "wonders", PercentOff, {PriceOfWonder}},
        {BUILDING_REBATE_AMOUNT, Of::Player, "building", Points, {RebateOfBuilding}},
        {UNIT_UPGRADE_DISCOUNT, Of::Player, "troops", PercentOff, {Research(soldier), Research(general_torvald)}},
        {TECH_GENERAL_UPGRADE_COST, Of::Player, "generals", PercentOff, {Research(general_torvald)}},
        {TECH_TACTICS_UPGRADE_COST, Of::Player, "tactics", PercentOff, {Research(trade_heal)}},
        {TECH_TACTICS_TRAIN_COST, Of::Player, "tactics cost", PercentOff, {PriceOfFieldHospital}},
        {food_budget_reduction, Of::Player, "university skills", PercentOff, {PriceOfSkill(FOOD)}},
        {gold_budget_reduction, Of::Player, "university skills", PercentOff, {PriceOfSkill(GOLD)}},
        {TECH_UNIVERSITY_SKILL_GOLD_COST_BONUS, Of::Player, "skills paid in gold", PercentOff, {PriceOfSkill(GOLD)}},
        {TagOf("TECH_LEADER_UNIVERSITY_CITIZENS"), Of::Player, "fewer citizens", PointsOff, {Students(GOLD)}},
        {TagOf("TECH_LEADER_UNIVERSITY_FOOD_CITIZENS"), Of::Player, "fewer citizens", PointsOff, {Students(FOOD)}},
        {legal_cost_reduction, Of::Player, "laws cost", PercentOff, {PriceOfLaw}},
        {increase_legal_contribution_2nd, Of::Player, "multipliers", Becomes, {Multiplier(2)}},
        {increase_legal_contribution_3rd, Of::Player, "multipliers", Becomes, {Multiplier(3)}},
        // --- times
        {UPGRADE_BONUS, Of::Player, "build", PercentOff, {BuildTime(food_mine), BuildTime(temple), MarketTime(temple)}},
        {alliance_gate_time_reduction, Of::Player, "alliance gate", PercentOff, {BuildTime(alliance_gate)}},
        {TECH_TIME_DISCOUNT, Of::Player, "library researches", PercentOff, {TimeOfTechnology}},
        {TECH_ARMORY_RESEARCH_TIME_BONUS, Of::Player, "armory researches", PercentOff, {ResearchTime(soldier), ResearchTime(trade_heal)}},
        {TECH_UNIVERSITY_SKILL_RESEARCH_TIME_BONUS, Of::Player, "skills are researched", PercentOff, {TimeOfSkill}},
        {TRAINING_TIME_REDUCTION, Of::Player, "train troops", PercentOff, {TrainingTime(soldier)}},
        {BARRACK_TIME_REDUCTION, Of::Player, "barracks", PercentOff, {TrainingTime(soldier)}},
        {FACTORY_TIME_REDUCTION, Of::Player, "factories", PercentOff, {TrainingTime(heavytank)}},
        {AIRSTRIP_TIME_REDUCTION, Of::Player, "airstrips", PercentOff, {TrainingTime(fighter)}},
        {TACTIC_TIME_REDUCTION, Of::Player, "tactics", PercentOff, {TrainingTime(trade_heal)}},
        {boost_unit_training_time, Of::Player, "", PercentOff, {TrainingTime(soldier)}},
        {boost_time_limited_air_training_time, Of::Player, "airstrips", PercentOff, {TrainingTime(fighter)}},
        {TagOf("alliance_speedup_level_building"), Of::Player, "building", Becomes, {LevelOfHelp(Job::BUILDING)}},
        {TagOf("alliance_speedup_assist_count_building"), Of::Player, "building", Becomes, {NumberOfHelpers(Job::BUILDING)}},
        {TagOf("alliance_speedup_cooldown_building"), Of::Player, "building", Becomes, {HoursBetweenHelp(Job::BUILDING)}},
        {TagOf("alliance_speedup_level_library"), Of::Player, "library", Becomes, {LevelOfHelp(Job::LIBRARY)}},
        {TagOf("alliance_speedup_assist_count_library"), Of::Player, "library", Becomes, {NumberOfHelpers(Job::LIBRARY)}},
        {TagOf("alliance_speedup_cooldown_library"), Of::Player, "library", Becomes, {HoursBetweenHelp(Job::LIBRARY)}},
        {TagOf("alliance_speedup_level_university"), Of::Player, "university", Becomes, {LevelOfHelp(Job::UNIVERSITY)}},
        {TagOf("alliance_speedup_assist_count_university"), Of::Player, "university", Becomes, {NumberOfHelpers(Job::UNIVERSITY)}},
        {TagOf("alliance_speedup_cooldown_university"), Of::Player, "university", Becomes, {HoursBetweenHelp(Job::UNIVERSITY)}},
        // --- what other tests measure
        {TECH_GENERAL_DEFENDER_BONUS, Of::City, "guards", Elsewhere, {}},  // GeneralsTest
        {TECH_MACHINEGUN_RETINUE, Of::City, "machine gunners", Elsewhere, {}},  // GeneralsTest
        {TECH_KAVREL_SKILL, Of::Player, "kavrel", Elsewhere, {}},  // GeneralsTest
        {TECH_LEADER_KAVREL, Of::Player, "kavrel", Elsewhere, {}},  // GeneralsTest
        {TECH_REINFORCEMENT_DEFENDER_SOLDIER_AMOUNT, Of::City, "reinforcements", Elsewhere, {}},  // DefencesTest
        {TECH_REINFORCEMENT_DEFENDER_ARCHER_AMOUNT, Of::City, "reinforcements", Elsewhere, {}},  // DefencesTest
        {TECH_REINFORCEMENT_DEFENDER_CAVALRY_AMOUNT, Of::City, "reinforcements", Elsewhere, {}},  // DefencesTest
        {boost_attack_healing, Of::Player, "heal", Elsewhere, {}},  // EffectsTest
        {TagOf("TECH_LEADER_SARRIK"), Of::Player, "sarrik", Elsewhere, {}},  // below
        {WONDER_HERMITAGE_MUSEUM_EXHIBIT, Of::Player, "exhibits", Elsewhere, {}},  // MuseumTest
        {boost_storage_guard, Of::City, "stores", Elsewhere, {}},  // stolen.txt
        {boost_trap_rearm, Of::City, "traps", Elsewhere, {}},  // tolls_and_blessings.txt
        {terra_cotta_soldier, Of::Player, "swordsmen", Elsewhere, {}},  // clay_army.txt
        {terra_cotta_archer, Of::Player, "archers", Elsewhere, {}},  // clay_army.txt
        {wonder_heal, Of::City, "defenders healed", Elsewhere, {}},  // clay_army.txt
        {wonder_battle_pulse, Of::City, "between healings", Elsewhere, {}},  // clay_army.txt
        {upgrade_time_per_house_bonus, Of::Player, "upgrade time", Elsewhere, {}},  // sail_tower.txt
        {burj_total_upgrade_time_bonus, Of::Player, "upgrade time", Elsewhere, {}},  // sail_tower.txt
        {VIP_RETRAIN, Of::Player, "", Elsewhere, {}},  // free_retraining.txt
        {increase_legal_contribution_crown, Of::Player, "crowns", Elsewhere, {}},  // law_displays.txt
        {alliance_perk_donation_upgrade, Of::Player, "troops that you donate", Elsewhere, {}},  // DonationTest
    };
}
// clang-format on

// Apart from those, a building's levels give room and unlock things.
bool IsHelp(const std::string& stat) {
    // Has to come first, since these names start with TECH_ as well and would be accepted below.
    // TECH_LEADER_KAVREL is thus no help when a building's level gives it, though a skill with
    // such a target is still collected.
    if (stat.starts_with("TECH_LEADER_")) return false;
    // BONUS may stand anywhere in the name, as in BONUS_DEFENDERS or TOLL_BONUS.
    // BARRACK_TIME_REDUCTION passes by its ending, while plain TROOPS passes none of the three.
    return stat.starts_with("TECH_") || stat.find("BONUS") != stat.npos || stat.ends_with("_REDUCTION");
}

// Reads the configuration and changes nothing in the game. Sources that give a plain stat go
// through add; VIP levels, blessings and wonders are pushed directly, because they need a giver or
// points besides.
std::vector<Promise> BonusesTest::CollectPromises() {
    const GameConfig& config = Main::gameConfig();
    std::vector<Promise> found;
    // Leaves giver and vipPoints at their defaults, which tells Given to add the stat to its
    // owner.
    const auto add = [&found](TagEnum stat, const std::string& source, const std::string& text, int32_t least,
                              int32_t most) {
        found.push_back({stat, source, text, least, most});
    };
    // A technology with several changes gives one promise for each, all with the same text, which
    // must then contain the words of each row. XP is passed over and has no row.
    for (const auto& [id, tech] : config.techs)
        for (const DeltaConfig& delta : tech->nonPersistentDeltas)
            if (delta.tag != XP)
                add(delta.tag, "technology " + id, tech->GetFormattedDescriptionText(), delta.amount, delta.amount);
    // The first and the last level are enough to see whether the amount is used. The cast drops
    // fractions, so a bonus of 2.5 is promised as 2.
    for (const auto& [id, skill] : config.masterySkills)
        add(skill->target, "skill " + skill->GetDisplayName(), skill->GetDescription(),
            static_cast<int32_t>(skill->GetLevelBonus(1)), static_cast<int32_t>(skill->GetLevelBonus(skill->maxLevel)));
    // The amounts are sums over the levels up to the one named: steps of 2, 3 and 5 make 2 at the
    // first level and 10 at the third. A law that changes several stats gives a promise for each.
    for (const AllianceLawConfig& law : AllianceLawDataConfig::Current().m_laws)
        for (const TagEnum stat : law.GetAllLevelEffectTags())
            add(stat, "law " + law.GetDisplayName(), law.GetDescription(),
                law.GetCumulativeEffectAmountAtLevel(stat, 1),
                law.GetCumulativeEffectAmountAtLevel(stat, law.GetMaxLevel()));
    // A perk has a single amount, so the first and the last are the same.
    for (const AlliancePerkConfig& perk : config.alliancePerksConfig->perks)
        add(perk.effectKey, "alliance", perk.GetDescription(), perk.effectAmount, perk.effectAmount);
    // The text comes from the stat's own description, not from the nation.
    for (const auto& nation : config.nations)
        for (const DeltaConfig& delta : nation->nonPersistentPlayerDeltas)
            add(delta.tag, "nation " + ToText(nation->id), Tag::GetTagDescription(delta.tag), delta.amount,
                delta.amount);
    // The promise carries the points of its level, with which Given brings the bonus through the
    // VIP data and not through the stat.
    for (const VipBonusConfig::Level& level : config.vipBonusConfig->levels)
        for (const VipBonusConfig::Bonus& bonus : level.bonuses) {
            // May be null when the bonus has no display; its text is then left empty.
            const auto* display = config.vipBonusConfig->FindDisplay(bonus.tag);
            const auto amount = static_cast<int32_t>(bonus.amount);
            // NULL_TAG fills the place of the giver, so that the points land in the last member.
            found.push_back({bonus.tag, "VIP", display ? display->GetText(bonus.amount) : "", amount, amount, NULL_TAG,
                             level.points});
        }
    // One building can have several of these configurations, and each is looked at in turn.
    for (const auto& [kind, entity] : config.entities) {
        // Fetches the text when a bonus is found, so entities that give none cost nothing here.
        const auto describe = [&] { return entity->GetDescription(nullptr); };
        // A blessing has to stand in the city to act, so its own kind is the giver. The amounts
        // are those of the first age.
        if (const auto* boost = entity->boostHelperConfig.Get())
            for (const BoostEffectConfig& effect : boost->GetEffects(1))
                found.push_back({effect.type, ToText(kind), describe(), effect.amount, effect.amount, kind});
        // These effects are given as a stat; the building itself is not placed for them.
        if (const auto* coalition = entity->coalitionHelperConfig.Get())
            for (const BoostEffectConfig& effect : coalition->GetEffects(1))
                add(effect.type, ToText(kind), describe(), effect.amount, effect.amount);
        // A wonder keeps its bonuses under four powers, which are gathered together here and
        // differ in how they are given.
        if (const auto* wonder = entity->wonderHelperConfig.Get())
            for (const TagEnum power : {wonder_player_stat, wonder_road_bonus, wonder_stat, wonder_storage})
                for (const WonderBonus& bonus : wonder->GetWonderBonus(power)) {
                    // Bonuses for the player and for roads work as a stat. The other two,
                    // wonder_stat and wonder_storage, need the finished wonder in the city, so for
                    // these the kind becomes the giver.
                    const bool isPlayers = power == wonder_player_stat || power == wonder_road_bonus;
                    // Technologies can raise what a wonder gives, so the amount depends on the
                    // player at the moment of collecting.
                    const int32_t amount = bonus.GetAmountWithTechModifier(*Main::pm());
                    // Without a description nothing is promised to the player, so there is no text
                    // to hold the bonus to.
                    if (bonus.descriptionID != LocID::NONE)
                        found.push_back({bonus.key, ToText(kind), LocMgr::Get(bonus.descriptionID), amount, amount,
                                         isPlayers ? NULL_TAG : kind});
                }
        // Each level of a building yields promises of its own with the amount that this level
        // adds, not the sum of the levels. IsHelp keeps out what is no bonus.
        if (entity->upgradeHelperConfig)
            for (const UpgradeConfig& level : UpgradeConfigsOf(kind))
                for (const DeltaConfig& delta : level.nonPersistentPlayerDeltas)
                    if (IsHelp(ToText(delta.tag))) add(delta.tag, ToText(kind), describe(), delta.amount, delta.amount);
    }
    return found;
}

std::string InSmallLetters(std::string text) {
    // The cast to unsigned char is needed because tolower is undefined for negative values, and
    // the bytes of letters outside ASCII are negative where char is signed.
    for (char& letter : text) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return text;
}

// Tells what a figure should read once the bonus is in force. From 200 with an amount of 15,
// Percent gives 230, PercentOff 170, Points 215, PointsOff 185 and Becomes 15. As before is a
// double, the divisions keep their fractions.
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
        // Such rows have no figures, so the test does not ask for this; the value stays as it was.
        case By::Elsewhere:
            break;
    }
    return before;
}

// For each promise, its figures are read without the bonus, with it, after it has ended and, for
// bonuses without a giver, with it in the other player's hands. Failures do not stop the loop, so
// one run reports on the whole configuration.
TEST_F(BonusesTest, EachBonusChangesWhatItsTextSpeaksOf) {
    // The battle has to run first, since the figures read the defender, the battle's state and
    // units in the simulation.
    ASSERT_TRUE(Begin());
    // Gives the Loot figures a base: from 10,000, a bonus of 10 percent has to lead to 11,000.
    for (const TagEnum resource : {GOLD, FOOD, OIL}) Main::pm()->OnResourceLooted(resource, 10'000, false);
    // The defender owns the city, and the player at the screen attacks it. Each bonus is given to
    // one of them and then tried with the other.
    PlayerModel &city = *BattleMgr::GetDefenderModel(), &player = *Main::pm();
    // Made once for the whole loop, because making it puts troops on the field.
    const std::vector<BonusRow> rows = List();
    for (const Promise& promise : CollectPromises()) {
        SCOPED_TRACE(promise.source + ", " + ToText(promise.stat) + ": " + promise.text);
        const auto row = std::ranges::find(rows, promise.stat, &BonusRow::stat);
        if (row == rows.end()) {
            // Goes on to the next promise, so that missing rows are reported together and not one
            // for each run.
            ADD_FAILURE() << "This bonus has no row in the list above.";
            continue;
        }
        EXPECT_THAT(InSmallLetters(promise.text), testing::HasSubstr(row->about));
        // Without this, a row whose figures were forgotten would pass with nothing measured.
        EXPECT_EQ(row->figures.empty(), row->by == By::Elsewhere);
        const bool isOfCity = row->owner == Of::City || row->owner == Of::CityInWar;
        // Set before the first reading, so that the readings with and without the bonus come from
        // the same kind of war and differ by the bonus alone.
        BattleMgr::GetBattleConfig()->isWorldWar = row->owner == Of::PlayerInWar || row->owner == Of::CityInWar;
        for (const Figure& figure : row->figures)
            for (const int32_t amount : {promise.least, promise.most}) {
                // The comma keeps the unnamed Given alive until the full expression ends: the
                // bonus is given, the figure read, and the bonus taken back before measure
                // returns. As a statement of its own, the Given would end before the reading.
                const auto measure = [&](PlayerModel& owner) { return Given(promise, amount, owner), figure(); };
                // The two are initialized from left to right, so the figure is read without the
                // bonus first.
                const double before = figure(), with = measure(isOfCity ? city : player);
                // The tolerance below cannot stand in for this check: with a bonus of 1 point, a
                // figure that stays at 50 is within 1.01 of the expected 51.
                EXPECT_NE(with, before) << amount << " more change nothing";
                // Figures may be rounded to whole numbers, which can shift the result by up to 1;
                // the last hundredth leaves room for floating-point error.
                EXPECT_NEAR(with, Expected(row->by, before, amount), 1.01) << "from " << before << " by " << amount;
                // Compared exactly: anything left over from the bonus would distort the readings
                // that follow.
                EXPECT_EQ(figure(), before) << "when the bonus has ended";
                // Covers stats and VIP points. Bonuses with a giver are left out, as their
                // building has to stand in the city.
                if (promise.giver == NULL_TAG)
                    EXPECT_EQ(measure(isOfCity ? player : city), before) << "when the other player has it";
            }
        // The promises that follow, and the code after the loop, find the battle outside a war
        // again.
        BattleMgr::GetBattleConfig()->isWorldWar = false;
    }
}

// The market asks for what is then paid, and names the time that building takes, whatever makes them smaller.
TEST_F(BonusesTest, TheMarketKnowsThePriceAndTheTimeOfEachBuilding) {
    PlayerModel& player = *Main::pm();
    // The list is made once and kept in the lambda, so the call with -7 reaches the same rows as
    // the call with 7 and the two cancel out. The player gets the reductions whoever owns them in
    // the table.
    const auto addToReductions = [&player, rows = List()](int32_t amount) {
        for (const BonusRow& row : rows)
            if (row.by == By::PercentOff || row.by == By::PointsOff) player.AddNonPersistent(row.stat, amount);
    };
    // With the reductions in force, a price that leaves one of them out would differ from the
    // other one; without them both could agree by being equally plain.
    addToReductions(7);
    int compared = 0;
    for (const auto& item : Main::gameConfig().marketItems) {
        const EntityConfig* kind = EntityConfig::Get(item->tag);
        // Keeps the buildings that have levels. The null check has to come before the use of kind,
        // since an item of the market need not be an entity.
        if (item->purchaseType != "upgradeable_building" || !kind || !kind->upgradeHelperConfig) continue;
        SCOPED_TRACE(ToText(kind->tag));
        // A new building that has not been raised, so its next price and time are those of
        // building it, which is what the market sells.
        const Unit building = EntityFactory::CreateEntityByConfig(kind->tag, player);
        const auto& levels = *building->Get<UpgradeHelper>();
        // Kinds whose costs ramp up are compared by their time alone.
        if (!MarketItemConfig::HasRampingCosts(kind->tag)) {
            EXPECT_EQ(MarketRules::GetPrice(*item, kind, {}, {}).amount, levels.GetUpgradeAmount());
            EXPECT_EQ(kind->GetCostType(), levels.GetUpgradeType());
        }
        EXPECT_EQ(MarketRules::GetBuildTime(*kind), levels.GetUpgradeTime());
        ++compared;
    }
    // Fails when the filter above lets too little through, in which case the loop would pass
    // without having compared much.
    EXPECT_GT(compared, 20);
    addToReductions(-7);
}

TEST_F(BonusesTest, APageNamesWhatABlessingGivesInThePlayersAge) {
    // The blessing has to stand while the stat is read, because Remove takes its boost back.
    const Unit blessing = Place(boost_attack_healing, *Main::pm());
    const int32_t perPulse = Main::pm()->GetTotalStat(boost_attack_healing);
    Remove(*blessing);
    const BoostHelperConfig& boost = *BoostHelperConfig::Get(boost_attack_healing);
    // Makes sure that the player's amount differs from that of the first age. If they were the
    // same, the page could show the wrong one unnoticed.
    EXPECT_GT(perPulse, boost.GetEffects(1).front().amount) << "which is that of the first age";
    // The title names the healing per second: 60 for a pulse every 5 seconds would read 12. It has
    // to be the same with and without bonuses, although the blessing no longer stands.
    for (const bool withBonuses : {true, false})
        EXPECT_EQ(BoostRows::OfKind(boost_attack_healing, 1, withBonuses).front().title,
                  std::to_string(perPulse / boost.rateInSecs));
}

TEST_F(BonusesTest, TheMasterOfWarBringsAGeneral) {
    // Shows that the general is locked at first, so that the skill below is what unlocks him.
    EXPECT_FALSE(Main::pm()->IsTroopUnlocked(general_sarrik));
    // The skill is found by what it targets, so its id may change. It is loaded as researched at
    // level 1. If no skill had this target, nothing would be loaded and the last check would fail.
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
