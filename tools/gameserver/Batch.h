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
Reply ApplyBatch(Call& call);

}  // namespace gameserver
