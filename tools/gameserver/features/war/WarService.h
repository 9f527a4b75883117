#pragma once

#include "features/war/War.h"
#include "server/requests/ServerWarStatus.h"

// The war service: one address, whose messages name their sort.
namespace gameserver {

namespace WarStatus = game::WarStatus;

// Returns a status of the service, and fills in the data if it succeeds.
struct WarMessage {
    std::string_view subtype;
    int32_t (*answer)(Call& call, JsonValue& data);
    Effect effect = Effect::Changes;
};
using WarMessages = Registry<WarMessage>;

// A message about a territory of the war that the caller's alliance fights.
struct WarTerritory {
    War war;
    int side = -1;  // the caller's
    WarBase base;   // none: there is no such territory, or another war is meant

    bool IsAllied() const { return base && base.side == side; }
    bool IsEnemy() const { return base && base.side != side; }
};
WarTerritory FindTerritory(Call& call);

}  // namespace gameserver
