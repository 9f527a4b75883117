#pragma once

#include <cstdint>
#include <vector>

namespace game {

enum class TagEnum : uint16_t;

// Which kinds, actions and directions belong together. Use the lists through GlobalVars.
struct GlobalVarsTagLists {
    using Tags = const std::vector<TagEnum>;

    // Kinds that fight
    static Tags generalTypes, mercTypes, defenderTypes, troopTypes, barracksTroopTypes, factoryTroopTypes;
    static Tags airTroopTypes, airTransportTypes, eventTroopTypes, rotatingShooterTypes;

    // Boosts
    static Tags troopAttackBlessingBuffs, troopAttackCoalitionBuffs, blessings, janissaryMultipliedBoosts;

    static Tags wonders, coalitions, coalitionsWithOffensiveTroopArmies, campaigns;
    static Tags tradeGoodTypes, nationalTradeGoodTypes, faunaTypes;
    static Tags particlesShadowLayer, particlesAirObjectLayer;

    // The actions and directions of a kind's sprites
    static Tags citizenActions, rotatingShooterActions, merchantActions, emissaryActions, leagueBoatActions;
    static Tags caravanActions, troopActions, generalActions, sapperActions, faunaActions;
    static Tags directions_8, directions_16, artsets, genders;
};

}  // namespace game
