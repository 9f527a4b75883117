#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/io/JsonValue.h"

namespace gameserver {

// What a battle can do to a city, by the game's own configuration. The attacker's game follows it; the server holds it
// to that.
struct BattleRules {
    struct Resource {
        std::vector<double> share, caps, lead;  // share and cap by age; factor by how many ages the attacker is ahead
    };
    // What a farm or the like makes in an hour, and holds at most, by its level.
    struct Generator {
        std::vector<double> rate, capacity;
    };
    static const BattleRules& Get();

    const Resource& Of(std::string_view stat) const { return stat == "OIL" ? oil : goldAndFood; }
    // The most loot from what the stores hold.
    int64_t LootOf(std::string_view stat, int64_t stored, int64_t age, int64_t attackersAge) const;
    int64_t TradeGoodsOf(int64_t stored, int64_t age, int64_t attackersAge) const;
    // An attack can take half of what a generator has collected. Only the game knows what boosts have added.
    int64_t LeastLeftIn(std::string_view kind, int64_t level, int64_t stored, double hours) const;
    int64_t MostLootAt(std::string_view stat, int64_t age) const;  // with everything that raises an attacker's share
    int64_t DefenceReward(int64_t troopsDestroyed) const;
    int64_t TreatySeconds(const game::JsonValue& record) const;  // that the beaten player gets; 0 after a defence
    int64_t ShortestTreaty() const { return treaties[0]; }

    Resource goldAndFood, oil;
    double tradeGoodShare = 0;
    int64_t longestRest = 0;                                  // of a general, in seconds
    int64_t largestRefund = 0;                                // percent
    std::vector<std::pair<int64_t, int64_t>> defenceRewards;  // for more troops than the first number
    std::array<int64_t, 3> treaties{};                        // in seconds, by how badly the city was beaten
    std::map<std::string, Generator, std::less<>> generators;
    std::map<std::string, int64_t, std::less<>> defenceUses;  // how often an object helps before it is used up
};

}  // namespace gameserver
