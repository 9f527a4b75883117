#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

struct ItemEffect;

// Museum queries for the inventory and the currency window.
namespace Util {

PENDING("the museum: artifacts from items, and what its currencies are needed for");
inline bool HasRoomForArtifactToken() {
    return false;
}  // counting the tokens that are being claimed
inline void CraftArtifactOfItem(const ItemEffect&) {}

// A random artifact, a step of levels or a step of quality.
struct MuseumCurrencyUse {
    std::string title;
    std::vector<std::pair<TagEnum, int32_t>> costs;
    int stars = 0;
};
inline std::vector<MuseumCurrencyUse> GetMuseumCurrencyUses(TagEnum /*currency*/) {
    return {};
}

}  // namespace Util
}  // namespace game
