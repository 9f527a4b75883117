#pragma once

#include "server/ServerHVMREST.h"

// The passes of the crown dock; docs/protocol/treasure_passes.md. The data is null after a failure.
namespace game::ServerHVMREST {

// Both update the ServerModel of the player before the callback runs.
void HarvestTreasurePassTreasures(DataAction OnComplete);  // all shipments that are due
void GetTreasurePassInfo(DataAction OnComplete);

}  // namespace game::ServerHVMREST
