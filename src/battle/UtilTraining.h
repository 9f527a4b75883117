#pragma once

#include "config/TagEnum.h"

namespace game::Util {

// Seconds that the home player takes to train one unit, with blessings, research and a valued customer's bonus.
double GetBuildTime(TagEnum type, int troopLevel);

}  // namespace game::Util
