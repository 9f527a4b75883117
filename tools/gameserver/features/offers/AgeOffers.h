#pragma once

#include "features/offers/OfferSchedule.h"

namespace gameserver {

// Offers of crowns at once, and of more with each new age. Some ages have such an offer for players who haven't bought
// one yet.
std::vector<Offer> ListAdvancementOffers(Call& call, int64_t player);

// Milliseconds since 1970; 0 if unknown.
int64_t WhenAgeBegan(Call& call, int64_t player);

// Called when an object of the city is saved. If it is the visitor of a new age, pays those crowns, once for each age,
// and returns the answer to the save. Returns null for any other object.
JsonValue PayForVisitor(Call& call, const JsonValue& object);

}  // namespace gameserver
