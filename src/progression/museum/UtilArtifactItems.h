#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct ItemEffect;

// Museum queries for the inventory and the currency window.
namespace Util {

const char* GetArtifactTokenRefusal();  // why the museum can't take an artifact now; null if it can
void CraftArtifactOfItem(const ItemEffect& effect);
void TakeLegendOfItem(const std::string& item);  // "artifact_grail"

// A random artifact, a step of levels or a step of quality.
struct MuseumCurrencyUse {
    std::string title;
    std::vector<std::pair<TagEnum, int32_t>> costs;
    int stars = 0;
};
std::vector<MuseumCurrencyUse> GetMuseumCurrencyUses(TagEnum currency);

}  // namespace Util
}  // namespace game
