/*
 * Maps ages to their emissaries and back through one table, in which the position gives the age,
 * and derives the name of a step from the emissary's tag.
 */
#include "world/visitors/UtilEmissaries.h"

#include <algorithm>
#include <iterator>

#include "config/tags/Tag.h"

namespace game::Util {

namespace {

constexpr int FIRST_VISITED_AGE = 3;
// The order matters: position 0 is age 3 and the last, 12, is age 15. The none entry keeps age 4
// without a visitor, and removing it would shift all later ages.
constexpr TagEnum EMISSARIES[] = {
    TagEnum::emissary_bronze,      TagEnum::none,
    TagEnum::emissary_classical,   TagEnum::emissary_medieval,
    TagEnum::emissary_gunpowder,   TagEnum::emissary_enlightenment,
    TagEnum::emissary_industrial,  TagEnum::emissary_global,
    TagEnum::emissary_atomic,      TagEnum::emissary_coldwar,
    TagEnum::emissary_space,       TagEnum::emissary_digital,
    TagEnum::emissary_information,
};

}  // namespace

// Age 2 gives position -1 and age 16 gives 13; both lie outside the table and yield none.
TagEnum GetEmissaryForAge(int age) {
    const int place = age - FIRST_VISITED_AGE;
    return place >= 0 && place < std::ssize(EMISSARIES) ? EMISSARIES[place] : TagEnum::none;
}

int GetAgeForEmissary(TagEnum emissary) {
    const auto found = std::ranges::find(EMISSARIES, emissary);
    // None has to be ruled out separately, since it is in the table and would be found as age 4.
    // Medieval, at position 3, gives 6.
    if (emissary == TagEnum::none || found == std::end(EMISSARIES)) return -1;
    return FIRST_VISITED_AGE + static_cast<int>(found - std::begin(EMISSARIES));
}

// An age without an emissary has an empty step. The instant flag changes the name only for the
// bronze emissary.
std::string GetEmissaryStepForAge(int ageLevel, bool instant) {
    const TagEnum emissary = GetEmissaryForAge(ageLevel);
    if (emissary == TagEnum::none) return {};
    const std::string& step = Tag::GetStringFromTag(emissary);
    return emissary == TagEnum::emissary_bronze && instant ? step + "_and_peace_treaty" : step;
}

}  // namespace game::Util
