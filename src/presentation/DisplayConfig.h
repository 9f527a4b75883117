#pragma once

#include <string>
#include <vector>

#include "core/SmallerDictionary.h"
#include "engine/Pending.h"

namespace game {

struct BXmlNode;

// One picture of a display state.
struct DisplayAssetConfig {
    PENDING("the other values of a display asset");
    bool hasImage = false;
    std::string assetName;
};

// The pictures of a kind's display states.
class DisplayConfig {
  public:
    PENDING("reading the display states of a kind");
    explicit DisplayConfig(const BXmlNode&) {}

    SmallerDictionary<std::string, std::vector<DisplayAssetConfig>> states;
    bool sixteenDirections = false;
    int sixteenDirectionsLevel = -1;
    float rangeRadiusGraphicY = 0;
};

}  // namespace game
