#pragma once

#include <memory>
#include <string>

#include "core/collections/SmallerDictionary.h"

namespace game {

enum class TagEnum : uint16_t;
struct BXmlNode;
struct BXmlNodeIterator;

// A picture that windows show by id: a kind's icon, a resource, an offer.
struct UIImageConfig {
    using Table = SmallerDictionary<std::string, std::shared_ptr<const UIImageConfig>>;

    std::string id;            // as a rule the name of the kind's tag
    std::string collection;    // the atlas; empty: the interface's own
    std::string spriteName;    // the picture in it; "{age}" in both stands for the player's age
    std::string tkSpriteName;  // a sprite of the world that may be drawn instead

    static Table GetManyByXml(const BXmlNodeIterator& nodes);  // of several with one id the last counts
    static std::shared_ptr<const UIImageConfig> GetByXml(const BXmlNode& node);
    static std::shared_ptr<const UIImageConfig> Get(const std::string& id);  // null for an unknown id
    static std::shared_ptr<const UIImageConfig> Get(TagEnum tag);
};

}  // namespace game
