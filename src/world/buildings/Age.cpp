/*
 * Translates age numbers into display texts and tag names, and tag names back into ages.
 */
#include "world/buildings/Age.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/io/RVGUtil.h"

namespace game {

namespace {

std::string AgeTextId(const char* prefix, int age) {
    // Both prefixes share the one fallback text.
    const bool known = age >= 1 && age <= Age::HIGHEST_AVAILABLE_AGE;
    return known ? prefix + std::to_string(age) : "age_unknown";
}

}  // namespace

// Ignores case, so "ColdWar" gives COLDWAR, 12. On failure `age` keeps its old value; NONE and
// MAX_VALUE never result.
bool FromText(std::string_view name, AgeEnum& age) {
    for (int i = 1; i <= Age::HIGHEST_AVAILABLE_AGE; ++i) {
        if (!RVGUtil::EqualsIgnoringCase(name, *Age::GetTagComponentAgeName(i))) continue;
        age = AgeEnum{i};
        return true;
    }
    return false;
}

const std::string& Age::GetAgeName(int age) {
    return MiscMessageMgr::GetInterned(AgeTextId("age_", age)).Text();
}

const std::string& Age::GetShortAgeName(int age) {
    return MiscMessageMgr::GetInterned(AgeTextId("short_age_", age)).Text();
}

std::optional<std::string> Age::GetTagComponentAgeName(int age) {
    static constexpr const char* NAMES[] = {
        "ancient",    "stone",  "bronze", "iron",    "classical", "medieval", "gunpowder",   "enlightenment",
        "industrial", "global", "atomic", "coldwar", "space",     "digital",  "information", "drone",
    };
    if (age < 1 || age > HIGHEST_AVAILABLE_AGE) return std::nullopt;
    // Age 12 reads index 11, "coldwar". The list must have HIGHEST_AVAILABLE_AGE entries, so
    // extend both together.
    return NAMES[age - 1];
}

}  // namespace game
