#pragma once

#include <cstdint>
#include <span>

#include "config/tags/TagEnum.h"

namespace game {

class TroopHelper;

// One of a player's stats, and which of the player's units get it. Unlike TroopBonusRule, which serves the windows at
// home, it looks at a living unit: conversions change its tags, and battles add coalitions and wars.
struct UnitBonus {
    enum Condition : uint8_t {
        ALWAYS = 0,
        KIND = 1,       // `tag` is the unit's kind, not just one of its tags
        ALLIED = 2,     // in a battle in which coalitions apply
        WAR = 4,        // in a battle of a world war
        CARRIED = 8,    // its master is an armoured carrier
        BLESSING = 16,  // no condition: some kinds get a multiple of the stat
    };
    TagEnum tag, stat;  // a tag of NULL_TAG matches every unit
    int conditions = ALWAYS;
    TagEnum unless{};

    bool AppliesTo(const TroopHelper& unit) const;
    float AmountFor(const TroopHelper& unit) const;  // 0 unless it applies
};

namespace UnitBonuses {

float Health(const TroopHelper& unit);       // percent
int Damage(const TroopHelper& unit);         // percent
float AttackSpeed(const TroopHelper& unit);  // percent off the interval
float DamageMultiplier(const TroopHelper& unit);

}  // namespace UnitBonuses
}  // namespace game
