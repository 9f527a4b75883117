#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// The VIP levels: the points that each takes, and its stat bonuses. A level keeps those of the levels before it.
struct VipBonusConfig {
    struct Bonus {
        TagEnum tag{};
        float amount = 0;        // percent; 1 for what a level unlocks
        bool isPowerup = false;  // shown apart from the plain bonuses
    };
    struct Level {
        int32_t points = 0;
        std::vector<Bonus> bonuses;
    };
    // How the VIP window shows a bonus; "{0}" in the text is its amount.
    struct Display {
        TagEnum tag{};
        std::string icon;
        LocID textID{};
        std::string GetText(float amount) const;
    };

    std::vector<Level> levels;
    std::vector<Display> displayConfigs;

    static VipBonusConfig MakeConfig(const BXmlNode& node);  // "vipBonus"
    const Display* FindDisplay(TagEnum bonus) const;
    int32_t LevelAt(int32_t points) const;                   // -1: below the first
    float GetBonusUpTo(TagEnum bonus, int32_t level) const;  // 0: none of these levels has it

    // --- the home player's
    static int32_t CurrentLevel();             // -1: below the first
    static float Progress();                   // 0 to 1, on the way to the next level
    static std::string ProgressDisplay();      // "120/500"
    static float GetLevelBonus(TagEnum stat);  // 0: none at the current level
};

}  // namespace game
