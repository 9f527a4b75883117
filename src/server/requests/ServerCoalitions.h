#pragma once

#include <cstdint>

#include "server/ServerHVMREST.h"

namespace game::ServerHVMREST {

void GetRecipeInputs(DataAction OnComplete);  // the current prices of coalitions
// "add" or "remove": the change goes with the player's saves. OnComplete gets the server's list of coalitions, whatever
// has become of the change; null when there was no answer.
void SendCoalitionChange(int32_t playerId, const JsonValue& change, DataAction OnComplete);
void GetCoalitionData(int32_t playerId, DataAction OnComplete);

}  // namespace game::ServerHVMREST
