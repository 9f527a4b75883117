#pragma once

#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"

// The two tables between tags and their names, made at the first use and then only read.
namespace game::TagNames {

void Init();

// False when no tag has exactly this name.
bool Find(std::string_view name, TagEnum& tag);

}  // namespace game::TagNames
