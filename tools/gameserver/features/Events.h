#pragma once

#include "Service.h"

namespace game {
enum class TagEnum : uint16_t;
}

// Live events: docs/protocol/events.md.
namespace gameserver {

// What only the server knows to have happened. Everything else it finds in the player's saves.
void ReportEventProgress(Call& call, game::TagEnum stat, int32_t amount);

// The pass of the running event, for a purchase that has been verified. The round is what the purchase names. False:
// that event is over.
bool GiveEventPass(Call& call, const std::string& round);

}  // namespace gameserver
