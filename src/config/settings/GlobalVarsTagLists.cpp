/*
 * Defines the constant lists that group tags by kind, boost, action and direction. Each LIST line
 * expands to a const vector filled by a lambda that is called at once, and the using enum inside
 * it lets the tags stand without TagEnum:: in front. The qualified name needs an earlier
 * declaration, so a new list has to be added to the header as well. The vectors are built while
 * the program's static objects are initialised, so initialisers of static objects in other source
 * files must not rely on their contents.
 */
#include "config/settings/GlobalVarsTagLists.h"

#include "config/tags/TagEnum.h"

namespace game {

// clang-format off
#define LIST(name, ...) \
    GlobalVars::Tags GlobalVars::name = [] { using enum TagEnum; return std::vector<TagEnum>{__VA_ARGS__}; }();

// Lists overlap, and nothing derives one from another, so a tag that belongs to several groups
// must be entered in each. The airTransportTypes all appear in airTroopTypes too, and
// nationalTradeGoodTypes repeats the last eight tradeGoodTypes. Similar names do not promise a
// subset: boost_air_unit_hitpoints is in troopAttackBlessingBuffs but not in blessings, and
// troopTypes and barracksTroopTypes each hold tags that the other lacks. Order is kept as written:
// directions_16 starts with the eight entries of directions_8, so position 2 is e in both, and the
// directions in between follow from position 8.
LIST(generalTypes, general_torvald, general_maelis, general_haldor, general_ysenne, general_dorrin, general_veshta,
    general_quillon, general_mongol, general_ramora, general_ondrek, general_sarrik, general_orvane, general_kavrel,
    event_general_arvik, event_general_bellora, event_general_cassun, event_general_drevane, general_petra,
    event_general_istrel)
LIST(troopAttackBlessingBuffs, boost_attack_damage, boost_attack_hitpoints, boost_attack_resources,
    boost_attack_healing, boost_air_unit_hitpoints, STAT_GERMAN_VICTORY_BONUS_EARNED,
    PEACE_TREATY_CANCEL_ATTACK_BONUS)
LIST(troopAttackCoalitionBuffs, boost_coalition_barracks_troop_attack, boost_coalition_mercenary_attack,
    boost_coalition_factory_troop_attack, boost_coalition_factory_troop_health, boost_coalition_airplane_health,
    boost_coalition_supply_wagon_healing, boost_coalition_barracks_troop_health, boost_coalition_general_attack)
LIST(blessings, boost_air_defense, boost_attack_damage, boost_attack_healing, boost_attack_hitpoints,
    boost_attack_resources, boost_caravan_harvest_time, boost_defensive, boost_farm_harvest_time,
    boost_forest_defenders, boost_freeunderfifteen, boost_harvest_time, boost_hitpoints, boost_hunting_gathering,
    boost_industrial, boost_more_animals, boost_oil_harvest_time, boost_storage_guard, boost_storage_refund,
    boost_unit_training_time, boost_trap_rearm, boost_wall, event_power_plant, event_cold_war_power_plant,
    global_expiration_event_power_plant, global_expiration_event_cold_war_power_plant,
    boost_time_limited_air_training_time)
LIST(wonders, wonder_pyramid, wonder_stonehenge, wonder_acropolis, wonder_hanging_gardens, wonder_terra_cotta_army,
    wonder_colosseum, wonder_forbidden_city, wonder_notre_dame, wonder_temple_of_tikal, wonder_angkor_wat,
    wonder_versailles, wonder_taj_mahal, wonder_statue_of_liberty, wonder_eiffel_tower, wonder_brandenberg_gate,
    wonder_kremlin, wonder_opera_house, wonder_pentagon, wonder_atomium, wonder_united_nations, wonder_space_shuttle,
    wonder_very_large_array, wonder_lotus_temple, wonder_unisphere, wonder_taipei_101, wonder_burj_al_arab,
    wonder_hermitage, wonder_olympic_stadium)
LIST(mercTypes, merc_bronze_archer, merc_bronze_rangedcav, merc_bronze_soldier, merc_classical_rangedcav,
    merc_classical_soldier, merc_classical_warelephant, merc_enlightenment_archer, merc_enlightenment_cavalry,
    merc_gunpowder_rangedcav, merc_gunpowder_soldier, merc_gunpowder_warelephant, merc_iron_archer, merc_iron_cavalry,
    merc_medieval_archer, merc_medieval_cavalry, merc_industrial_rangedcav, merc_industrial_soldier,
    merc_industrial_heavytank, defender_merc_industrial_heavytank, merc_global_archer, merc_global_cavalry,
    merc_atomic_soldier, merc_atomic_rangedcav, merc_atomic_heavytank, merc_coldwar_archer, merc_coldwar_cavalry,
    merc_digital_archer, merc_digital_cavalry, merc_information_soldier, merc_information_rangedcav,
    merc_information_heavytank, barbarian_melee_attacker, barbarian_ranged_attacker,
    event_merc_classical_elephantarcher, event_merc_medieval_elephantarcher, event_merc_gunpowder_elephantarcher,
    event_merc_enlightenment_elephantarcher, event_merc_industrial_elephantarcher, event_merc_global_elephantarcher,
    event_merc_atomic_elephantarcher, event_merc_classical_elephantsiege, event_merc_medieval_elephantsiege,
    event_merc_gunpowder_elephantsiege, event_merc_enlightenment_elephantsiege, event_merc_industrial_elephantsiege,
    event_merc_global_elephantsiege, event_merc_atomic_elephantsiege)
LIST(defenderTypes, barbarian_melee, barbarian_ranged, merc_defender_hittite, merc_defender_nubian, defender_archer,
    defender_cavalry, defender_elephant, defender_interceptor, defender_rangedcav, defender_siege, defender_soldier,
    defender_heavytank, defender_machinegun, defender_bazooka, spawned_afv, defender_spec_ops)
LIST(troopTypes, soldier, archer, cavalry, rangedcav, supplywagon, batteringram, rangedsiege, garrisoned_archer,
    garrisoned_barbarian_ranged, garrisoned_machinegun, garrisoned_bazooka, paratrooper)
LIST(barracksTroopTypes, soldier, archer, cavalry, rangedcav, batteringram, supplywagon, rangedsiege, lightsiege,
    attack_heli, afv)
LIST(factoryTroopTypes, machinegun, commando, heavytank, bazooka, armoredcar, apc, support_heli, mrl)
LIST(airTroopTypes, fighter, bomber, event_b15_bomber, event_b17_bomber, transport, scout, event_transport,
    event_transport_merc, event_c130_transport, special_deal_event_transport_merc, event_b45_tornado,
    event_b45_tornado_merc, event_night_witch, event_night_witch_merc, event_kestrane_fighter, event_p40_warhawk,
    event_p51_redtail, event_vickers_virginia, event_lorimar_bomber, event_nighthawk, event_sepecat, event_scout,
    event_fa18_hornet, event_information_fighter, event_information_bomber)
LIST(eventTroopTypes, event_defender_janissary, event_defender_camel_cataphract, event_assassin,
    event_defender_assassin, event_defender_shieldmaiden, event_defender_jaguar_warrior, event_defender_pirate,
    event_defender_retiarius_gladiator)
LIST(airTransportTypes, transport, event_transport, event_transport_merc, event_c130_transport,
    special_deal_event_transport_merc, scout, event_scout)
LIST(coalitions, coalition_egypt, coalition_aztec, coalition_mongolia, coalition_maori, coalition_cherokee,
    coalition_america, coalition_russia, coalition_india, coalition_ethiopia, coalition_philippines)
LIST(coalitionsWithOffensiveTroopArmies, coalition_aztec, coalition_mongolia, coalition_cherokee, coalition_america,
    coalition_ethiopia)
LIST(campaigns, ancient, bronzeWEST, classicalChina, iron, medieval)
LIST(janissaryMultipliedBoosts, boost_attack_hitpoints, boost_attack_damage, boost_attack_healing,
    boost_coalition_defender_attack, boost_coalition_defender_health, boost_coalition_barracks_troop_attack,
    boost_coalition_mercenary_attack, boost_coalition_mercenary_health, boost_coalition_supply_wagon_healing,
    boost_coalition_barracks_troop_health)
LIST(particlesShadowLayer, rally_buff)
LIST(particlesAirObjectLayer, F117)
LIST(tradeGoodTypes, collectible_type1, collectible_type3, collectible_type4, collectible_type5, collectible_type6,
    collectible_type7, collectible_type8, collectible_type9, collectible_type10, collectible_type11,
    collectible_type12, collectible_type13, collectible_type14)
LIST(nationalTradeGoodTypes, collectible_type7, collectible_type8, collectible_type9, collectible_type10,
    collectible_type11, collectible_type12, collectible_type13, collectible_type14)
LIST(faunaTypes, fox, bear, bear_easy, rabbit, boar, deer, FTUE_deer, stag, event_turkey, event_wolf)
LIST(rotatingShooterTypes, cannon, defender_tower_heavy, tower_air)
LIST(citizenActions, walk, idle, work, sneak, hunt, wave, exclaim, talk, celebrate, gather, chop)
LIST(rotatingShooterActions, idle, attack)
LIST(merchantActions, walk, idle, food_walk, food_idle)
LIST(emissaryActions, walk, idle)
LIST(leagueBoatActions, walk, idle)
LIST(caravanActions, walk, idle, build, die)
LIST(troopActions, walk, idle, attack, salute, die)
LIST(generalActions, walk, idle, idle_castle, attack, salute, die)
LIST(sapperActions, walk2, idle2, attack2)
LIST(faunaActions, run, walk, graze, die)
LIST(directions_8, n, ne, e, se, s, sw, w, nw)
LIST(directions_16, n, ne, e, se, s, sw, w, nw, n_ne, ne_e, e_se, se_s, s_sw, w_sw, w_nw, nw_n)
LIST(artsets, DEFAULT, MED, NEURO, ASIA, CHINA, ENGLAND, GERMANY, GREECE, JAPAN, ROME, FRANCE, KOREA)
LIST(genders, Male, Female)

#undef LIST
// clang-format on

}  // namespace game
