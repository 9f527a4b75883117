#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"
#include "progression/collections/MarbleBag.h"

namespace game {

class EntityController;

// Trade goods that turn up where the player works: each source has a bag of marbles, and some of them are lucky.
struct Collectible {
    PENDING("trade goods: the table of what drops them, and how often");
    // Which came, and how many; both are given and announced already.
    static std::pair<TagEnum, int32_t> CollectibleRoll(EntityController&, bool /*ignoreCap*/, bool /*debugCall*/) {
        return {};
    }
    static std::pair<TagEnum, int32_t> CombatRoll(int32_t /*victoryCount*/, bool /*ignoreCap*/) { return {}; }
    static TagEnum GetCombatNationalTradeGoodType(TagEnum /*nation*/) { return {}; }
    static TagEnum GetRandomCoalitionCollectible() { return {}; }
    static void GiveCollectible(TagEnum, EntityController*, bool /*ignoreCap*/, bool /*showMessage*/, int32_t) {}
    static TagEnum GetTradeGoodKey(const EntityController&) { return {}; }  // the one that may come from there
    static int32_t GetLuckyMarbles(TagEnum) { return 0; }
    static int32_t GetTotalMarbles(TagEnum) { return 0; }
    static std::optional<MarbleBag> CreateTradeGoodDropBag(TagEnum) { return std::nullopt; }
    static void ValidateMarbleBag(TagEnum, MarbleBag&) {}  // a bag of another size or luck than the table's begins anew
};

}  // namespace game
