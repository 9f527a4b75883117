#pragma once

#include "Service.h"

// Troops that members give each other. A donation is promised first, and given by the save that takes the troop out of
// the donor's camp; the requester's client takes it with the save that puts it into the city. So a crash of either can
// neither lose a troop nor double it.
namespace gameserver {

struct RequestTotals {
    int64_t open = 0;          // housing that is still asked for
    int64_t troopsOfMine = 0;  // that the reader has given
};
RequestTotals TotalsOf(Call& call, int64_t request, int64_t capacity, int64_t reader);
void MoveDonations(Database& database, int64_t fromRequest, int64_t toRequest);
// MakeDonatedTroop returns the troop as its new owner's client reads it, with the caller as its donor.
bool IsTroop(const JsonValue& sent);  // whether this kind and level exist
JsonValue MakeDonatedTroop(Call& call, const JsonValue& sent, int64_t housing);
JsonValue ReadDonations(Database& database, int64_t requester);  // given, and not yet taken

}  // namespace gameserver
