#pragma once

#include "Service.h"

// Battles from their start to their result, with their records and replays: docs/protocol/attacks.md.
namespace gameserver {

// The caller has logged in, so battles that they fought or suffered are over. Those without a result count as far as
// their events go.
void SettleBattlesCutOff(Call& call);

}  // namespace gameserver
