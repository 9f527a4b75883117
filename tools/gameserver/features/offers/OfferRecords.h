#pragma once

#include "features/offers/OfferSchedule.h"
#include "liveops/offers/ChargeUpConfig.h"

// How offers are told to clients, and paid out; see docs/protocol/offers.md.
namespace gameserver {

std::string PackageIdOf(const Offer& offer, int32_t index);
JsonValue GoodsOf(const JsonValue& items, int64_t age);  // as loot
// How far the player has charged up a sale, for the client's own rule.
game::ChargeUpConfig ReadCharge(const Offer& offer, const OfferState& state);

// Brings the player what purchases have opened and cost nothing more, if they didn't fetch it before the sale ended.
void PayEarnedSales(Call& call);

using DescribeOffer = JsonValue (*)(Call& call, int64_t player, const Offer& offer, const OfferState& state,
                                    int64_t age);
JsonValue DescribePromotion(Call& call, int64_t player, const Offer& offer, const OfferState& state, int64_t age);
JsonValue DescribeConditional(Call& call, int64_t player, const Offer& offer, const OfferState& state, int64_t age);
JsonValue DescribeAdvancement(Call& call, int64_t player, const Offer& offer, const OfferState& state, int64_t age);

}  // namespace gameserver
