#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "core/DateTime.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Pending.h"

namespace game {

// A sale in which packages of crowns hold more.
struct CrownSaleInfoConfig {
    PENDING("sales of crowns, as the server announces them");
    SmallerDictionary<TagEnum, int32_t> crownSaleInfo;  // percent more, by package
    DateTime endDate;
    bool CanSeeCrownInfoSale() const { return false; }
};

}  // namespace game
