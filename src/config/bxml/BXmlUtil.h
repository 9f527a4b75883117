#pragma once

#include "config/bxml/BXmlNode.h"

// Copies parts of binary documents.
namespace game::BXmlUtil {

// Appends copies of the attributes and of everything below `src` to `dst`, which may belong to another document.
void CloneNode(const BXmlNode& src, const BXmlNode& dst);

// A document of their own, held by what is returned: its root for one node, its root's children for several.
BXmlNode CloneSubtree(const BXmlNode& node);
BXmlNodeIterator CloneSubtree(const BXmlNodeIterator& nodes);

}  // namespace game::BXmlUtil
