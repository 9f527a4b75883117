#pragma once

#include <optional>

#include "Service.h"

namespace gameserver {

// Attacks on other players' cities. The attacker's game writes what becomes of the city; the server takes it while that
// attack runs, and only what an attack can change.

// Not at play, without a peace treaty, and nobody else's prey.
bool CanBeAttacked(Call& call, int64_t defender, const JsonValue& status);
// Keeps others away from an opponent whom matchmaking has offered.
void Reserve(Call& call, int64_t defender);
void Release(Call& call, int64_t defender);  // unless the caller has begun to fight
Reply ApplyAttackersBatch(Call& call);
// When the caller began to fight for this city; none unless that battle still runs.
std::optional<int64_t> FightingSince(Call& call, int64_t defender);
void FinishFighting(Call& call, int64_t defender);  // the city is free again

bool IsUnderAttack(Call& call);
void EndAttack(Call& call);  // the player is back
// At least until then, in seconds.
void GrantTreaty(Database& database, int64_t defender, int64_t end);

}  // namespace gameserver
