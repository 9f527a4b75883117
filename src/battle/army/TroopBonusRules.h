#pragma once

#include <span>

#include "config/tags/TagEnum.h"

namespace game {

class PlayerModel;

// One of a player's stats, and for which troops it counts.
struct TroopBonusRule {
    enum Test {
        KIND,        // the troop is `tag`
        TYPE,        // `tag` is the type in its definition
        CATEGORY,    // `tag` is the category in its definition
        TAGGED,      // its entity carries `tag`, and not `unless`
        NOT_TAGGED,  // its entity doesn't carry `tag`
    };
    Test test;
    TagEnum tag, stat;
    TagEnum unless{};

    // Adds up the player's stats of all rules that apply to the troop.
    static float Sum(std::span<const TroopBonusRule> rules, const PlayerModel& pm, TagEnum troop);
};

// The general who has technologies of her own.
inline constexpr TagEnum GENERAL_WITH_TECHS = TagEnum::general_petra;

float TotalAsReal(const PlayerModel& pm, TagEnum stat);

}  // namespace game
