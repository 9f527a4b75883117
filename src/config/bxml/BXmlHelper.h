#pragma once

#include <cstdint>
#include <iosfwd>
#include <string>
#include <vector>

#include "config/bxml/BXmlLists.h"

namespace pugi {
class xml_document;
class xml_node;
}  // namespace pugi

namespace game {

class BXmlBinaryReader;
class BXmlBinaryWriter;
struct BXmlNode;

namespace BXmlHelper {

// Lists of a binary file, their length first. What makes no sense fails the reader: strings from stringCount on, and
// links to what isn't there or what another link has taken already.
void WriteIDList(BXmlBinaryWriter& writer, const BXmlIDList& list);
void WriteStringIDList(BXmlBinaryWriter& writer, const BXmlIDList& list, const std::vector<int32_t>& stringRemap);
void WriteDeltaOffsetList(BXmlBinaryWriter& writer, const BXmlIDList& list);  // the distance from the one before
BXmlIDList ReadBoolList(BXmlBinaryReader& reader);
BXmlIDList ReadStringIDList(BXmlBinaryReader& reader, int32_t stringCount);
// Links within the list itself, and to a list that comes later; `taken` has a place for each id that there can be.
BXmlLinkList ReadIndexOffsetList(BXmlBinaryReader& reader, std::vector<uint8_t>& taken);
BXmlIDList ReadDeltaOffsetList(BXmlBinaryReader& reader, std::vector<uint8_t>& taken);

// Copies between XML and binary nodes: attributes, elements and texts. Comments stay out; anything else is left out
// with a warning. `node` of LoadXmlNodeRecursive gets the attributes and children of `source`.
void LoadXmlNodeRecursive(const BXmlNode& node, const pugi::xml_node& source);
void SaveXmlNodeRecursive(const BXmlNode& node, pugi::xml_node& parent);
// Adds the numbers of elements, attributes and texts, the node itself included.
void XmlStats(const pugi::xml_node& node, int32_t& nodeCount, int32_t& attributeCount, int32_t& textCount);
void TraversalStats(const BXmlNode& node, int32_t& nodeCount, int32_t& attributeCount, int32_t& textCount);

// All that is left of the source, packed or unpacked. What fails is logged and gives false.
bool CompressGZIP(std::istream& source, std::ostream& destination);
bool DecompressGZIP(std::istream& source, std::ostream& destination);

// {first, second, third}
template <class Sequence>
std::string ToStringEnumerable(const Sequence& lhs) {
    std::string text = "{";
    for (const auto& item : lhs) {
        if (text.size() > 1) text += ", ";
        text += item.ToString();
    }
    return text += "}";
}

}  // namespace BXmlHelper
}  // namespace game
