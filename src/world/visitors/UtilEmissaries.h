#pragma once

#include <string>

#include "config/tags/TagEnum.h"

// The visitor that most ages bring.
namespace game::Util {

TagEnum GetEmissaryForAge(int age);       // none: nobody comes
int GetAgeForEmissary(TagEnum emissary);  // -1: of no age
// The guided sequence that begins with the age; empty for none. instant: the age was reached at once.
std::string GetEmissaryStepForAge(int ageLevel, bool instant);

}  // namespace game::Util
