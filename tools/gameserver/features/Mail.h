#pragma once

#include "Service.h"

// The players' messages, and the inventory, which travels as a message too; see docs/protocol/rewards.md.
namespace gameserver {

// `mail` has a "type" and that type's fields; it gets its "id" and "time" here. The oldest give way to it.
void SendMail(Call& call, int64_t player, const JsonValue& mail);
// The inventory, and the messages that came or went since that time (milliseconds). From 0 on: all that are there.
JsonValue ReadMailbox(Call& call, int64_t player, int64_t since);
JsonValue ReadInventoryMailbox(Call& call);  // without messages

}  // namespace gameserver
