#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/BXmlLists.h"

namespace pugi {
class xml_document;
class xml_node;
}  // namespace pugi

namespace game {

class BXmlBinaryReader;
class BXmlBinaryWriter;
struct BXmlNode;

namespace BXmlHelper {

// Lists of a binary file, their length first. Links are stored as the distance from their own place, first attributes
// as the distance from the one before. Ids read must lie below `limit`, otherwise the reader has failed.
using IdList = BXmlList<int32_t>;
void WriteBoolList(BXmlBinaryWriter& writer, const BXmlList<uint8_t>& list);
void WriteStringIDList(BXmlBinaryWriter& writer, const IdList& list, const std::vector<int32_t>& stringRemap);
void WriteIndexOffsetList(BXmlBinaryWriter& writer, const IdList& list);
void WriteDeltaOffsetList(BXmlBinaryWriter& writer, const IdList& list);
BXmlList<uint8_t> ReadBoolList(BXmlBinaryReader& reader);
IdList ReadStringIDList(BXmlBinaryReader& reader, int32_t limit);
IdList ReadIndexOffsetList(BXmlBinaryReader& reader);  // links within the list itself
IdList ReadDeltaOffsetList(BXmlBinaryReader& reader);  // its ids are another list's: the caller checks them

// Copies between XML and binary nodes: attributes, elements and texts. Comments stay out; anything else is left out
// with a warning. `node` of LoadXmlNodeRecursive gets the attributes and children of `source`.
void LoadXmlNodeRecursive(const BXmlNode& node, const pugi::xml_node& source);
void SaveXmlNodeRecursive(const BXmlNode& node, pugi::xml_node& parent);
// Adds the numbers of elements, attributes and texts, the node itself included.
void XmlStats(const pugi::xml_node& node, int32_t& nodeCount, int32_t& attributeCount, int32_t& textCount);
void TraversalStats(const BXmlNode& node, int32_t& nodeCount, int32_t& attributeCount, int32_t& textCount);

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
