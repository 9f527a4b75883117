#pragma once

#include "features/offers/OfferSchedule.h"

namespace gameserver {

// Crowns at once, and more with each new age. Whoever lacks them can buy them in some ages, each of which has an offer
// of its own.
std::vector<Offer> ListAdvancementOffers(Call& call, int64_t player);

// The visitor of a new age has come, by the record of the city's object: he brings those crowns, once for each age. The
// answer to his record; null for anything else.
JsonValue PayForVisitor(Call& call, const JsonValue& object);

}  // namespace gameserver
