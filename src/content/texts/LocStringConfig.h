#pragma once

#include <memory>
#include <string>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// A text that stands on its own in the configuration, and is known by a name.
struct LocStringConfig {
    std::string id;
    LocID locID{};

    std::string GetText() const;

    using Ptr = std::shared_ptr<const LocStringConfig>;
    static Ptr GetMiscByXml(const BXmlNode& node);
    static Ptr GetTagDescriptionByXml(const BXmlNode& node);
    static Ptr GetFlavorByXml(const BXmlNode& node);
    // If several entries have the same name, the last one counts.
    static SmallerDictionary<std::string, Ptr> GetManyMiscByXml(const BXmlNodeIterator& nodes);
    static SmallerDictionary<TagEnum, Ptr> GetManyTagDescriptionsByXml(const BXmlNodeIterator& nodes);
    static SmallerDictionary<std::string, Ptr> GetManyFlavorByXml(const BXmlNodeIterator& nodes);
};

}  // namespace game
