#pragma once

#include <cstdint>

#include "config/tags/Tag.h"

// What some skills of the university raise, apart from the stats that other features know: research itself, and a
// general who joins the player.
namespace game::MasteryTags {

#define MASTERY_TAG(operation, name)                               \
    inline TagEnum operation() {                                   \
        static const TagEnum s_tag = Tag::GetTagFromString(#name); \
        return s_tag;                                              \
    }
MASTERY_TAG(Time, TECH_LEADER_UNIVERSITY_TIME)                   // percent
MASTERY_TAG(Citizens, TECH_LEADER_UNIVERSITY_CITIZENS)           // fewer for each research
MASTERY_TAG(FoodCitizens, TECH_LEADER_UNIVERSITY_FOOD_CITIZENS)  // for those that are paid in food
MASTERY_TAG(GoldCitizens, TECH_LEADER_UNIVERSITY_GOLD_CITIZENS)
MASTERY_TAG(GeneralSkill, TECH_LEADER_SARRIK)
#undef MASTERY_TAG

inline constexpr TagEnum GENERAL = TagEnum::general_sarrik;  // whom that skill brings
inline constexpr int32_t MOST_TIME_BONUS = 90;  // percent, of all kinds together; the server refuses faster research

}  // namespace game::MasteryTags
