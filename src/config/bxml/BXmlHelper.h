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

// Lists of a binary file, their length first. Invalid contents fail the reader: string ids from stringCount on, and
// links to entries that don't exist or are linked already.
void WriteIDList(BXmlBinaryWriter& writer, const BXmlIDList& list);
void WriteStringIDList(BXmlBinaryWriter& writer, const BXmlIDList& list, const std::vector<int32_t>& stringRemap);
void WriteDeltaOffsetList(BXmlBinaryWriter& writer, const BXmlIDList& list);  // the distance from the one before
BXmlIDList ReadBoolList(BXmlBinaryReader& reader);
BXmlIDList ReadStringIDList(BXmlBinaryReader& reader, int32_t stringCount);
// Read links within the list itself, and links into a later list. `taken` has an element for each possible id, and
// marks the linked ones.
BXmlLinkList ReadIndexOffsetList(BXmlBinaryReader& reader, std::vector<uint8_t>& taken);
BXmlIDList ReadDeltaOffsetList(BXmlBinaryReader& reader, std::vector<uint8_t>& taken);

// Copies between XML and binary nodes: attributes, elements and texts. Comments stay out; anything else is left out
// with a warning. `node` of LoadXmlNodeRecursive gets the attributes and children of `source`.
void LoadXmlNodeRecursive(const BXmlNode& node, const pugi::xml_node& source);
void SaveXmlNodeRecursive(const BXmlNode& node, pugi::xml_node& parent);
// Adds the numbers of elements, attributes and texts, the node itself included.
void XmlStats(const pugi::xml_node& node, int32_t& nodeCount, int32_t& attributeCount, int32_t& textCount);
void TraversalStats(const BXmlNode& node, int32_t& nodeCount, int32_t& attributeCount, int32_t& textCount);

// Compress or decompress the rest of the source. A failure is logged and returns false.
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
