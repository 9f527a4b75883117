#pragma once

#include "Service.h"

namespace game {
enum class TagEnum : uint16_t;
}

// Live events: docs/protocol/events.md.
namespace gameserver {

// What only the server knows to have happened. Everything else it finds in the player's saves.
void ReportEventProgress(Call& call, game::TagEnum stat, int32_t amount);

}  // namespace gameserver
