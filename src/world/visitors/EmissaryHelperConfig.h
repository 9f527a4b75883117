#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

struct BXmlNode;

// The gift of a new age's visitor.
class EmissaryHelperConfig {
  public:
    struct Reward {
        TagEnum tag{};  // a kind of entity, or supplydrop for a box
        int32_t amount = 0;
        std::string name;  // the kind of that box
    };

    explicit EmissaryHelperConfig(const BXmlNode& node);
    const Reward* FindSupplyDropReward() const;

    std::vector<Reward> rewards;
};

// A box whose content the server rolls.
class SupplyDropHelperConfig {
  public:
    PENDING("supply drops: the title and the pictures of a box");
    explicit SupplyDropHelperConfig(const BXmlNode& node);
    std::string lootTable;
};

}  // namespace game
