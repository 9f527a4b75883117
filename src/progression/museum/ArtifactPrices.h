#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"

// How technologies change what artifacts cost and pay. The client and its server compute it alike.
namespace game::ArtifactPrices {

TagEnum DiscountOf(TagEnum resource);  // the stat that makes it cheaper; NULL_TAG: none does
int32_t LowerPrice(int32_t amount, int32_t percent);
int32_t RaiseAmount(int32_t amount, int32_t percent);  // rounded down

}  // namespace game::ArtifactPrices
