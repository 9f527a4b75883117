#pragma once

#include <cstdint>
#include <vector>

namespace game {

enum class TagEnum : uint16_t;

// Which kinds, actions and directions belong together.
namespace GlobalVars {

using Tags = const std::vector<TagEnum>;

// Kinds that fight
extern Tags generalTypes, mercTypes, defenderTypes, troopTypes, barracksTroopTypes, factoryTroopTypes;
extern Tags airTroopTypes, airTransportTypes, eventTroopTypes, rotatingShooterTypes;

// Boosts
extern Tags troopAttackBlessingBuffs, troopAttackCoalitionBuffs, blessings, janissaryMultipliedBoosts;

extern Tags wonders, coalitions, coalitionsWithOffensiveTroopArmies, campaigns;
extern Tags tradeGoodTypes, nationalTradeGoodTypes, faunaTypes;
extern Tags particlesShadowLayer, particlesAirObjectLayer;

// The actions and directions of a kind's sprites
extern Tags citizenActions, rotatingShooterActions, merchantActions, emissaryActions, leagueBoatActions;
extern Tags caravanActions, troopActions, generalActions, sapperActions, faunaActions;
extern Tags directions_8, directions_16, artsets, genders;

}  // namespace GlobalVars
}  // namespace game
