#pragma once

#include "config/tags/TagEnum.h"

// When a world war keeps a player from forming a coalition.
namespace game::CoalitionWarRules {

bool IsFighting();   // the planning is over, so the defence can't change any more
bool IsWarClosed();  // no more attacks count
bool BlocksOnWarDay(TagEnum coalition);
const char* GetRefusalTextId(TagEnum coalition);  // null when the war doesn't stand in the way

}  // namespace game::CoalitionWarRules
