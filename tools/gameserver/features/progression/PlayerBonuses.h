#pragma once

#include <cstdint>

#include "Service.h"
#include "config/tags/TagEnum.h"

namespace gameserver {

// What a player's nation and technologies and their alliance's perks and laws add to a stat. The client adds the same,
// and also what artifacts, blessings and event buildings give.
int32_t BonusOf(Call& call, int64_t player, game::TagEnum stat);

}  // namespace gameserver
