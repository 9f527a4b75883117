#pragma once

#include "Service.h"

namespace game {
enum class TagEnum : uint16_t;
}

// Live events: docs/protocol/events.md.
namespace gameserver {

// At the first sync after an event, pays what the player had earned and not claimed, and says so in a letter.
void PayUnclaimedEventRewards(Call& call);

// Call it before each sync, so that what was saved before a lost connection still counts for its event.
void NoteSilence(Call& call);

// Reports progress that only the server knows of. All other progress is found in the player's saves.
void ReportEventProgress(Call& call, game::TagEnum stat, int32_t amount);

}  // namespace gameserver
