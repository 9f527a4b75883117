#pragma once

#include <string>

#include "Service.h"

// Battles from their start to their result, with their records and replays: docs/protocol/attacks.md.
namespace gameserver {

// Settles the caller's open battles at a login, both attacks and defences. Those without a result count as far as their
// events go.
void SettleBattlesCutOff(Call& call);
// Settles the last raid on a city, also one that its attacker has never reported. The next one begins only afterwards.
void SettleRaid(Call& call, int64_t defender);
void SettleBattleCutOff(Call& call, int64_t battle);
std::string ReplayAddress(const Call& call, int64_t battle);
JsonValue DescribeBattle(Call& call, int64_t battle);  // as the lists of attacks have it

}  // namespace gameserver
