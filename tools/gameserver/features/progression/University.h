#pragma once

#include "features/Batch.h"

namespace gameserver {

// What a player has learnt at the university, as clients read it: a map with the JSON text "university".
JsonValue ReadUniversity(Call& call, int64_t player);

// Items for the research that the action names. What they end is learnt.
Reply SpeedUpResearch(Call& call, const JsonValue& use);
// Of the player who asks.
bool IsResearching(Call& call, int32_t skill);
int64_t ShortenResearch(Call& call, int32_t skill, int64_t seconds);  // the new start, in seconds

}  // namespace gameserver
