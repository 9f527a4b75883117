#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"

// The tags by which the entities in the simulation are listed.
namespace game::TagWhiteList {

inline constexpr uint32_t COUNT = 970;

// From 1 to COUNT; 0 for a tag that isn't on the list.
uint32_t PlaceOf(TagEnum tag);

}  // namespace game::TagWhiteList
