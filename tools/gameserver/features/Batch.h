#pragma once

#include <string>

#include "Service.h"

namespace gameserver {

struct Action {
    std::string type, verb, key;
    const JsonValue& data;
    int64_t Id() const { return JsonValue(key).ToLong(-1); }
};

// Applies the actions of a batch in their order, and answers each.
Reply ApplyActions(Call& call, Reply (*apply)(Call& call, const Action& action));
Reply ApplyBatch(Call& call);  // of the player's own

Reply SaveBlob(Call& call, const Action& action);

}  // namespace gameserver
