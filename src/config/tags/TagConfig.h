#pragma once

#include "config/bxml/BXmlNode.h"
#include "config/tags/TagList.h"

namespace game {

// The tags of an entity definition, in the configuration's order.
class TagConfig {
  public:
    explicit TagConfig(TagList tags) : tags(std::move(tags)) {}
    // One tag from the "value" of each node; NULL_TAG where it names none.
    explicit TagConfig(const BXmlNodeIterator& nodes);

    bool HasTag(TagEnum tag) const { return tags.Contains(tag); }

    const TagList tags;
};

}  // namespace game
