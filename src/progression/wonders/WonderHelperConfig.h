#pragma once

#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Pending.h"

namespace game {

struct BXmlNode;

// One power of a wonder.
struct WonderBonus {
    TagEnum bonusType{};
    TagEnum key{};  // what it acts on: a resource, a stat, a tactic
};

class WonderHelperConfig {
  public:
    PENDING("wonders: how strong their powers are, and the rest of their definitions");
    explicit WonderHelperConfig(const BXmlNode& node);
    SmallerDictionary<TagEnum, std::vector<WonderBonus>> wonderBonuses;  // by the sort of power
};

}  // namespace game
