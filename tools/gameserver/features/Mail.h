#pragma once

#include "Service.h"

// The players' messages, and the inventory, which travels as a message too; see docs/protocol/rewards.md.
namespace gameserver {

// `mail` has a "type" and that type's fields; this adds its "id" and "time". If there are too many, the oldest are
// deleted.
void SendMail(Call& call, int64_t player, const JsonValue& mail);
// The inventory, and the messages that came or went since that time (milliseconds). From 0 on: all that are there.
JsonValue ReadMailbox(Call& call, int64_t player, int64_t since);
JsonValue ReadInventoryMailbox(Call& call);  // without messages

}  // namespace gameserver
