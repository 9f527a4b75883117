#pragma once

#include <optional>

#include "Service.h"

namespace gameserver {

// Attacks on other players' cities. The attacker's game saves the changes to the city. The server accepts them only
// while that attack runs, and only those that an attack can make.

// True if the defender isn't playing, has no peace treaty, is no ally, and isn't reserved for another attacker. New
// accounts can attack only rivals, and nobody attacks them.
bool CanBeAttacked(Call& call, int64_t defender, const JsonValue& status);
// False while there are so many battles against players that the next has to wait.
bool MayFightPlayers(Call& call);
// Keeps others away from an opponent whom matchmaking has offered.
void Reserve(Call& call, int64_t defender);
void Release(Call& call, int64_t defender);  // unless the caller has begun to fight
Reply ApplyAttackersBatch(Call& call);
// When the caller began to fight for this city; none unless that battle still runs.
std::optional<int64_t> FightingSince(Call& call, int64_t defender);
void FinishFighting(Call& call, int64_t defender);  // the city is free again
// Whether the caller has looked at the city, or fought for it, and its owner hasn't been home since.
bool HasOpened(Call& call, int64_t defender);

bool IsUnderAttack(Call& call);  // not by somebody who only looks
void EndAttack(Call& call);      // the player is back
// Protects the defender at least until `end`, in seconds. A visible treaty bars all that its owner could get otherwise,
// so only stars bring one.
enum class Treaty : uint8_t { Hidden, Visible };
void GrantTreaty(Database& database, int64_t defender, Treaty treaty, int64_t end);

}  // namespace gameserver
