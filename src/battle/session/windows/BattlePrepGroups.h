#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

// The player's forces for a battle, in the ten groups of the preparation window. One table row per group says how
// it is counted, what it holds, what locks it and where more comes from.
namespace game::BattlePrep {

struct Item {
    enum class Kind : uint8_t { Unit, Tactic, TroopTactic, Blessing, Coalition };
    Kind kind = Kind::Unit;
    TagEnum type{};
    int32_t level = 1, count = 1;
    TagEnum nation = TagEnum::DEFAULT;
};

struct Contents {
    int32_t count = 0, capacity = 0;
    bool isAvailable = false;
    bool isFull = false;
    bool mayAdd = false;   // there is room, and a building that can fill it now
    std::string lockText;  // why the group isn't available yet
    std::vector<Item> items;
    int32_t slots = 0;  // the most that are shown, with the add button
};

enum class ShownIn : uint8_t { AllBattles, RegularBattles, WarsAndChallenges };

struct Group {
    const char* name;  // of the group's part in the template
    const char* countTextId;
    ShownIn shownIn;
    Contents (*read)();
    void (*add)();
};
std::span<const Group> Groups();

// Opens the first building that can train something now; false without one.
bool OpenAnyProduction();

}  // namespace game::BattlePrep
