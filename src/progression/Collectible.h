#pragma once

#include <cstdint>
#include <optional>

#include "config/TagEnum.h"
#include "engine/Pending.h"
#include "progression/MarbleBag.h"

namespace game {

// Trade goods: where they come from.
struct Collectible {
    PENDING("trade goods: the table of what drops them, and how often");
    static int32_t GetLuckyMarbles(TagEnum) { return 0; }
    static int32_t GetTotalMarbles(TagEnum) { return 0; }
    static std::optional<MarbleBag> CreateTradeGoodDropBag(TagEnum) { return std::nullopt; }
    static void ValidateMarbleBag(TagEnum, MarbleBag&) {}  // a bag of another size or luck than the table's begins anew
};

}  // namespace game
