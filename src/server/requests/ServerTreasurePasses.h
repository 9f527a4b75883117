#pragma once

#include "server/ServerHVMREST.h"

// The passes of the crown dock; docs/protocol/treasure_passes.md. The data is null after a failure.
namespace game::ServerHVMREST {

// Both bring the player's model of the server up to date first.
void HarvestTreasurePassTreasures(DataAction OnComplete);  // all shipments that are due
void GetTreasurePassInfo(DataAction OnComplete);

}  // namespace game::ServerHVMREST
