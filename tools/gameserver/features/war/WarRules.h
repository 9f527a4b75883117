#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "social/war/WorldWarConfig.h"

namespace gameserver {

// What a war costs, lasts and pays: the client's own configuration, and what only the server decides (war.json).
struct WarRules {
    struct Result {
        double loot = 0;  // the factor for a participant's loot
        int64_t rubiesMultiplier = 0, rubiesDivisor = 1, glory = 0;
    };

    game::WorldWarConfig settings;
    game::WorldWarChestLootConfig chests;
    Result win, tie, loss;
    int64_t fortyPercentXp = 0, sixtyPercentXp = 0, winXp = 0;
    std::vector<int64_t> baseXpOfAge;  // for the first attack that wins a star; the first age's stands first
    int64_t leastGlory = 0;
    std::vector<int64_t> rubiesMultiplierOfGap, rubiesDivisorOfGap;  // by how many ages the attacker is ahead
    std::vector<std::array<int64_t, 3>> roomOfPost;  // of the command post by its level, for gold, food and oil

    static const WarRules& Get();
    int64_t BaseXp(int64_t age) const;
    int64_t RubiesToTake(int64_t held, int64_t agesAhead) const;
};

}  // namespace gameserver
