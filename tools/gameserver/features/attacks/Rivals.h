#pragma once

#include <string>
#include <vector>

#include "Service.h"

namespace gameserver {

// Opponents for a server with few players. Rivals are ordinary stored players who never log in; their cities come from
// the folder "rivals" of the data builder's files.

// Stores the rivals that are missing. Call it before listing players.
void EnsureRivals(Call& call);
// An update may have changed their cities: from now on each is restored before it is offered.
void RenewRivals(Database& database);
bool IsRival(Database& database, int64_t player);

// A rival's city as the data builder made it, in the form of a stored one. Empty texts for anybody else.
struct RivalCity {
    std::string model, objects;
};
RivalCity ReadRivalCity(Call& call, int64_t player);

// Up to `count` who can be attacked now, the nearest in age first, each with its city and stock as new.
std::vector<int64_t> OfferRivals(Call& call, int64_t age, size_t count, const std::vector<int64_t>& excluded);

}  // namespace gameserver
