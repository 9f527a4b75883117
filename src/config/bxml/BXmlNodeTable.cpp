/*
 * Keeps a document's tree as rows of numbers: a node or an attribute is an index into several
 * lists, and first and next links chain up children, siblings and attributes. Appending looks up
 * the end of a chain, adds a row and hooks it on there. Names and values are ids from the string
 * table, so a search turns its text into an id once and then compares numbers. Read takes the
 * lists in the order in which Write puts them out, and rejects links that don't form a tree.
 */
#include "config/bxml/BXmlNodeTable.h"

#include <cstring>

#include "config/bxml/BXmlBinary.h"
#include "config/bxml/BXmlHelper.h"

namespace game {
namespace {

// Returns the end of a chain. After loading, the first call searches for it and caches it.
int32_t FindLast(int32_t nodeID, int32_t first, const BXmlLinkList& nexts, BXmlIDList& lasts) {
    int32_t last = lasts.At(nodeID);
    // A cached 0 has two meanings: the node has no chain, or its end wasn't looked for yet. The
    // first link tells them apart.
    if (last || !first) return last;
    // With the chain 2, 3, 5 the loop stops after 5, and later calls return 5 without a walk.
    for (int32_t id = first; id; id = nexts.At(id)) last = id;
    lasts.Set(nodeID, last);
    return last;
}

}  // namespace

// The new id is the row number, so every node list must grow by one row here. A list left out
// would be shifted against the others from then on.
int32_t BXmlNodeTable::CreateNode(std::string_view nodeName, bool isTextNode) {
    const int32_t id = NodeCount();
    nodeIsTextNode.Add(isTextNode);
    nodeNameID.Add(stringTable->AddString(nodeName));
    nodeFirstChildID.Add();
    nodeNextSiblingID.Add();
    for (BXmlIDList* links : {&nodeFirstAttributeID, &nodeLastChildID, &nodeLastAttributeID}) links->Add(0);
    return id;
}

int32_t BXmlNodeTable::CreateAttribute(std::string_view name, std::string_view value) {
    const int32_t id = AttributeCount();
    attributeNameID.Add(stringTable->AddString(name));
    attributeValueID.Add(stringTable->AddString(value));
    attributeNextAttributeID.Add();
    return id;
}

// The last child is looked up before the new row exists, so a nodeID that the lists lack throws
// before anything is added. The new child goes behind that last one, or becomes the first child if
// there is none; then the cached end moves on to it.
BXmlNode BXmlNodeTable::AppendNodeChild(int32_t nodeID, std::string_view nodeName, bool isTextNode) {
    const int32_t previous = GetNodeLastChildID(nodeID);
    const int32_t child = CreateNode(nodeName, isTextNode);
    previous ? nodeNextSiblingID.Set(previous, child) : nodeFirstChildID.Set(nodeID, child);
    nodeLastChildID.Set(nodeID, child);
    return GetNode(child);
}

// Names aren't checked for duplicates: a second attribute of the same name is chained behind the
// first, and FindNodeAttributeID goes on finding the first.
int32_t BXmlNodeTable::AppendNodeAttribute(int32_t nodeID, std::string_view attributeName,
                                           std::string_view attributeValue) {
    const int32_t previous = GetNodeLastAttributeID(nodeID);
    const int32_t attribute = CreateAttribute(attributeName, attributeValue);
    previous ? attributeNextAttributeID.Set(previous, attribute) : nodeFirstAttributeID.Set(nodeID, attribute);
    nodeLastAttributeID.Set(nodeID, attribute);
    return attribute;
}

// The table must be held by a shared_ptr, or shared_from_this throws. The id isn't checked here
// but when the handle is used.
BXmlNode BXmlNodeTable::GetNode(int32_t nodeID) {
    return nodeID ? BXmlNode{shared_from_this(), nodeID} : BXmlNode::NullNode;
}

BXmlAttribute BXmlNodeTable::GetAttribute(int32_t attributeID) {
    return attributeID ? BXmlAttribute{shared_from_this(), attributeID} : BXmlAttribute::NullAttribute;
}

void BXmlNodeTable::SetNodeName(int32_t nodeID, std::string_view value) {
    nodeNameID.Set(nodeID, stringTable->AddString(value));
}

void BXmlNodeTable::SetAttributeValue(int32_t attributeID, std::string_view value) {
    attributeValueID.Set(attributeID, stringTable->AddString(value));
}

int32_t BXmlNodeTable::GetNodeLastChildID(int32_t nodeID) {
    return FindLast(nodeID, GetNodeFirstChildID(nodeID), nodeNextSiblingID, nodeLastChildID);
}

int32_t BXmlNodeTable::GetNodeLastAttributeID(int32_t nodeID) {
    return FindLast(nodeID, GetNodeFirstAttributeID(nodeID), attributeNextAttributeID, nodeLastAttributeID);
}

int32_t BXmlNodeTable::FindNameFrom(int32_t nodeID, int32_t nameID) const {
    // A name that the string table lacks has id 0 as well. Without this test, a search for it
    // would stop at the first node whose name is the empty text.
    if (nameID == 0) return 0;
    while (nodeID && nodeNameID.At(nodeID) != nameID) nodeID = nodeNextSiblingID.At(nodeID);
    return nodeID;
}

int32_t BXmlNodeTable::FindNodeChildID(int32_t nodeID, int32_t nameID) const {
    return FindNameFrom(GetNodeFirstChildID(nodeID), nameID);
}

int32_t BXmlNodeTable::FindNodeSiblingID(int32_t nodeID, int32_t nameID) const {
    return FindNameFrom(GetNodeNextSiblingID(nodeID), nameID);
}

int32_t BXmlNodeTable::FindNodeAttributeID(int32_t nodeID, std::string_view attributeName) const {
    const int32_t nameID = GetStringID(attributeName);
    if (nameID == 0) return 0;
    int32_t id = GetNodeFirstAttributeID(nodeID);
    while (id && attributeNameID.At(id) != nameID) id = attributeNextAttributeID.At(id);
    return id;
}

BXmlNode BXmlNodeTable::FindNodeChild(int32_t nodeID, std::string_view nodeName) {
    return GetNode(FindNodeChildID(nodeID, GetStringID(nodeName)));
}

BXmlNode BXmlNodeTable::FindNodeSibling(int32_t nodeID, std::string_view nodeName) {
    return GetNode(FindNodeSiblingID(nodeID, GetStringID(nodeName)));
}

BXmlAttribute BXmlNodeTable::FindNodeAttribute(int32_t nodeID, std::string_view attributeName) {
    return GetAttribute(FindNodeAttributeID(nodeID, attributeName));
}

void BXmlNodeTable::EnsureCapacity(int32_t nodeCapacity, int32_t attributeCapacity) {
    for (BXmlIDList* list :
         {&nodeIsTextNode, &nodeNameID, &nodeFirstChildID.Distances(), &nodeNextSiblingID.Distances(),
          &nodeFirstAttributeID, &nodeLastChildID, &nodeLastAttributeID})
        list->Reserve(nodeCapacity);
    for (BXmlIDList* list : {&attributeNameID, &attributeValueID, &attributeNextAttributeID.Distances()})
        list->Reserve(attributeCapacity);
}

// The string table stays, and existing handles still point to this table, but their ids no longer
// stand for the old rows.
void BXmlNodeTable::Reset() {
    *this = BXmlNodeTable(stringTable);
}

void BXmlNodeTable::CountStringIDs(std::vector<int32_t>& usage) const {
    for (const BXmlIDList* list : {&nodeNameID, &attributeNameID, &attributeValueID})
        for (int32_t i = 0; i < list->Count(); ++i) ++usage.at(static_cast<size_t>(list->At(i)));
}

// The lists of last children and last attributes aren't written, because the links already
// determine them.
void BXmlNodeTable::Write(BXmlBinaryWriter& writer, const std::vector<int32_t>& stringRemap) const {
    BXmlHelper::WriteIDList(writer, nodeIsTextNode);
    BXmlHelper::WriteStringIDList(writer, nodeNameID, stringRemap);
    BXmlHelper::WriteIDList(writer, nodeFirstChildID.Distances());
    BXmlHelper::WriteIDList(writer, nodeNextSiblingID.Distances());
    BXmlHelper::WriteDeltaOffsetList(writer, nodeFirstAttributeID);
    BXmlHelper::WriteStringIDList(writer, attributeNameID, stringRemap);
    BXmlHelper::WriteStringIDList(writer, attributeValueID, stringRemap);
    BXmlHelper::WriteIDList(writer, attributeNextAttributeID.Distances());
}

bool BXmlNodeTable::Read(BXmlBinaryReader& reader, int32_t stringCount) {
    nodeIsTextNode = BXmlHelper::ReadBoolList(reader);
    const int32_t nodes = nodeIsTextNode.Count();
    if (nodes < 2) return false;
    nodeNameID = BXmlHelper::ReadStringIDList(reader, stringCount);

    // Every node and attribute may be linked at most once, and the root never. So the links below the root have no
    // cycles.
    constexpr int32_t ROOT = 1;
    std::vector<uint8_t> taken(static_cast<size_t>(nodes) + 1);
    taken[ROOT] = taken[static_cast<size_t>(nodes)] = 1;
    // Both calls share the marks, so a node that is the first child of one node can't be the next
    // sibling of another.
    nodeFirstChildID = BXmlHelper::ReadIndexOffsetList(reader, taken);
    nodeNextSiblingID = BXmlHelper::ReadIndexOffsetList(reader, taken);
    taken.assign(reader.Left() / 3 + 1, 0);  // upper bound: each attribute takes a byte in each of three later lists
    nodeFirstAttributeID = BXmlHelper::ReadDeltaOffsetList(reader, taken);
    attributeNameID = BXmlHelper::ReadStringIDList(reader, stringCount);
    attributeValueID = BXmlHelper::ReadStringIDList(reader, stringCount);
    const auto attributes = static_cast<size_t>(attributeNameID.Count());
    // Only now is the real count known. With 4 attributes and 11 marks, a mark at 4 to 10 means
    // that a node links to an attribute that doesn't exist.
    if (attributes < 1 || attributes >= taken.size() || std::memchr(&taken[attributes], 1, taken.size() - attributes))
        return false;
    // The marks of first attributes are kept, so that no next link can lead to one of them.
    taken.resize(attributes + 1);
    taken[attributes] = 1;
    attributeNextAttributeID = BXmlHelper::ReadIndexOffsetList(reader, taken);

    nodeLastChildID.AppendZeros(nodes);
    nodeLastAttributeID.AppendZeros(nodes);
    // The lengths are compared before the last test, which needs a row for the root in the sibling
    // list.
    return !reader.HasFailed() && nodeNameID.Count() == nodes && nodeFirstChildID.Distances().Count() == nodes &&
           nodeNextSiblingID.Distances().Count() == nodes && nodeFirstAttributeID.Count() == nodes &&
           attributeValueID.Count() == attributeNameID.Count() &&
           attributeNextAttributeID.Distances().Count() == attributeNameID.Count() && nodeNextSiblingID.At(ROOT) == 0;
}

}  // namespace game
