#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/TagEnum.h"
#include "content/LocID.h"
#include "core/SmallerDictionary.h"
#include "engine/Pending.h"
#include "world/DeltaConfig.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
class EntityController;

// One level of a technology of the library.
struct TechConfig {
    PENDING("the library: the rest of a technology's definition: its price, time and requirements");
    std::string id;
    std::string displayName;  // as it stands in the configuration; also the name of its picture
    LocID displayNameID{};
    std::vector<DeltaConfig> nonPersistentDeltas;  // what it adds to the player's stats

    using Table = SmallerDictionary<std::string, std::shared_ptr<const TechConfig>>;
    static Table GetManyByXml(const BXmlNodeIterator& nodes);
    static TechConfig GetByXml(const BXmlNode& node);
    static const TechConfig* TryGet(const std::string& id);  // of the configuration in use

    const std::string& GetName() const { return displayName; }
    std::string GetDisplayName() const;
    int GetAmount(TagEnum tag) const;  // that it adds to this stat
    bool IsResearchedBy(const EntityController& library) const;
};

}  // namespace game
