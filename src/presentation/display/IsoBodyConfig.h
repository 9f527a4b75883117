#pragma once

#include "engine/Math.h"

namespace game {

struct BXmlNode;

// How large the entities of a kind are, how fast they move, and how far around them a touch counts.
class IsoBodyConfig {
  public:
    explicit IsoBodyConfig(const BXmlNode& node);

    engine::Vector3 box;  // cells, in halves
    float speed;          // 0: it stands
    float fallSpeed;
    float touchExtraPadding;
    float touchExtraCornerRadius;
    float touchUpOffset;
};

}  // namespace game
