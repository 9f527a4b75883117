#pragma once

#include <string>
#include <vector>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "engine/Pending.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

// One offer of a building that trades: what it makes of what the player gives.
struct RecipeConfig {
    PENDING("trade: what a recipe takes, and from which level on it is offered");
    std::string name;
    std::vector<DeltaConfig> outputs;
    LocID displayNameID{};

    static RecipeConfig GetByXml(const BXmlNode& node);
};

class TradeHelperConfig {
  public:
    explicit TradeHelperConfig(const BXmlNode& node);
    std::vector<RecipeConfig> recipes;
};

// A building whose power the player switches on.
class ActivationHelperConfig {
  public:
    PENDING("activation: its price and its effects");
    explicit ActivationHelperConfig(const BXmlNode& node);
    int minLevel;   // of the building, from which on it can be
    TagEnum spell;  // the tactic that it brings
};

}  // namespace game
