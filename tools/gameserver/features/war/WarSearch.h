#pragma once

#include <vector>

#include "features/war/War.h"

// Who fights, and against whom.
namespace gameserver {

bool TakesPartInWars(Call& call, int64_t player);  // by the player's own choice
void PairSearches(Call& call);
// Rivals start no wars. Where only they lead, the server does it for the players in their alliance, the caller's.
void SearchForRivals(Call& call);

// These answer with a status of the war service.
int32_t StartSearch(Call& call);
int32_t CancelSearch(Call& call);
JsonValue ReadSearchers(Database& database, int64_t alliance);  // the chosen players; null: no search

}  // namespace gameserver
