/*
 * Turns an age number into localized long and short names, or into a fixed lower-case word for
 * tags, for ages from 1 to HIGHEST_AVAILABLE_AGE.
 */
#include "world/Age.h"

#include "content/MiscMessageMgr.h"

namespace game {

namespace {

std::string LocalizedAge(const char* prefix, int age) {
    const bool known = age >= 1 && age <= Age::HIGHEST_AVAILABLE_AGE;
    return MiscMessageMgr::GetWithLoc(known ? prefix + std::to_string(age) : "age_unknown");
}

}  // namespace

std::string Age::GetAgeName(int age) {
    return LocalizedAge("age_", age);
}

std::string Age::GetShortAgeName(int age) {
    return LocalizedAge("short_age_", age);
}

std::optional<std::string> Age::GetTagComponentAgeName(int age) {
    static constexpr const char* NAMES[] = {
        "ancient",    "stone",  "bronze", "iron",    "classical", "medieval", "gunpowder",   "enlightenment",
        "industrial", "global", "atomic", "coldwar", "space",     "digital",  "information", "drone",
    };
    if (age < 1 || age > HIGHEST_AVAILABLE_AGE) return std::nullopt;
    // Ages count from 1 and the array from 0, so age 3 reads NAMES[2], "bronze".
    return NAMES[age - 1];
}

}  // namespace game
