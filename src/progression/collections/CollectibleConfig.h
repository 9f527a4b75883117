#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// A trade good. The first five of the configuration are the original ones, the others come with nations.
struct CollectibleConfig {
    static constexpr int NumOriginalCollectibles = 5;

    TagEnum tag{};
    LocID nameID{}, descriptionID{};
    int32_t crownValue = 0;  // of one

    static CollectibleConfig GetByXml(const BXmlNode& node);
    static const CollectibleConfig* Get(TagEnum tag);  // of the configuration in use; null: no trade good
    static bool IsOriginalTradeGood(TagEnum tag);
    static std::vector<TagEnum> GetTags(bool national);  // of the national goods, or else of the original ones
    static std::string NameOf(TagEnum tag);              // empty for what is no good

    std::string GetDisplayName() const;
    std::string GetDescription() const;
};

}  // namespace game
