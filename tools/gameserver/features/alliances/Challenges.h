#pragma once

#include "Service.h"

// Friendly challenges: a member's city as it stood then, which each other member may attack once within a day.
namespace gameserver {

// Adds what the chat shows of a challenge: whether anybody has attacked, and the reader's own result.
void AddChallengeState(Call& call, int64_t challenger, int64_t reader, JsonValue& message);
// Sends entries to the readers again when more of their battles are settled.
void RefreshChallenges(Call& call, int64_t alliance);

}  // namespace gameserver
