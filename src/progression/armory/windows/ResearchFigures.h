#pragma once

#include <vector>

#include "config/tags/TagEnum.h"
#include "ui/info/InfoBarData.h"

namespace game {

// What a unit, a tactic or a coalition can do at a level, and what the level `next` changes about that: for the window
// in which research begins, and for the one that shows its result. Without a change both levels are the same.
std::vector<InfoBarData> GetResearchFigures(TagEnum unit, int32_t level, int32_t next);

}  // namespace game
