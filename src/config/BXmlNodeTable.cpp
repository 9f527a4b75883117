/*
 * Keeps a document's tree in parallel lists with one entry per node or attribute, which refer to
 * each other by id, 0 meaning none. Children and attributes form chains: a first link at the node,
 * next links from entry to entry, and a last link that lets the Append methods work without
 * walking the chain. Names and values are ids of the string table, so searches compare numbers.
 * Write and Read must keep the same order of lists; the last links are not stored, and Read
 * rebuilds them while it checks the chains.
 */
#include "config/BXmlNodeTable.h"

#include "config/BXmlBinary.h"
#include "config/BXmlHelper.h"

namespace game {
namespace {

// Finds the end of the chain that starts at each node's first link. False when something stands in two places, which
// would also make a chain without an end.
bool FindChainEnds(const BXmlList<int32_t>& firsts, const BXmlList<int32_t>& nexts, BXmlList<int32_t>& lasts,
                   std::vector<bool> taken) {
    // `taken` needs a place for each id the links can hold, and ids marked in it beforehand may
    // not occur in a chain. Each step marks one more id, so the walk must end. A node without a
    // first link gets 0 as its last.
    lasts.Resize(firsts.Count());
    for (int32_t node = 0; node < firsts.Count(); ++node) {
        int32_t last = 0;
        for (int32_t id = firsts.Data()[node]; id; id = nexts.Data()[id]) {
            if (taken[static_cast<size_t>(id)]) return false;
            taken[static_cast<size_t>(id)] = true;
            last = id;
        }
        lasts.Data()[node] = last;
    }
    return true;
}

}  // namespace

int32_t BXmlNodeTable::CreateNode(std::string_view nodeName, bool isTextNode) {
    // The id is the count before adding. Each node list has to grow by one here, or an id would
    // mean different nodes in different lists.
    const int32_t id = NodeCount();
    nodeIsTextNode.Add(isTextNode);
    nodeNameID.Add(stringTable->AddString(nodeName));
    for (BXmlList<int32_t>* links :
         {&nodeFirstChildID, &nodeNextSiblingID, &nodeFirstAttributeID, &nodeLastChildID, &nodeLastAttributeID})
        links->Add(0);
    return id;
}

int32_t BXmlNodeTable::CreateAttribute(std::string_view name, std::string_view value) {
    const int32_t id = AttributeCount();
    attributeNameID.Add(stringTable->AddString(name));
    attributeValueID.Add(stringTable->AddString(value));
    attributeNextAttributeID.Add(0);
    return id;
}

BXmlNode BXmlNodeTable::AppendNodeChild(int32_t nodeID, std::string_view nodeName, bool isTextNode) {
    // Read before CreateNode, so that a wrong nodeID throws before anything is added. The links to
    // change are looked up only afterwards, because the lists may move as they grow.
    const int32_t previous = nodeLastChildID.At(nodeID);
    const int32_t child = CreateNode(nodeName, isTextNode);
    (previous ? nodeNextSiblingID.At(previous) : nodeFirstChildID.At(nodeID)) = child;
    nodeLastChildID.At(nodeID) = child;
    return GetNode(child);
}

int32_t BXmlNodeTable::AppendNodeAttribute(int32_t nodeID, std::string_view attributeName,
                                           std::string_view attributeValue) {
    const int32_t previous = nodeLastAttributeID.At(nodeID);
    const int32_t attribute = CreateAttribute(attributeName, attributeValue);
    (previous ? attributeNextAttributeID.At(previous) : nodeFirstAttributeID.At(nodeID)) = attribute;
    nodeLastAttributeID.At(nodeID) = attribute;
    return attribute;
}

BXmlNode BXmlNodeTable::GetNode(int32_t nodeID) {
    // A search that found nothing hands in 0 and so ends in the null node.
    return nodeID ? BXmlNode{shared_from_this(), nodeID} : BXmlNode::NullNode;
}

BXmlAttribute BXmlNodeTable::GetAttribute(int32_t attributeID) {
    return attributeID ? BXmlAttribute{shared_from_this(), attributeID} : BXmlAttribute::NullAttribute;
}

void BXmlNodeTable::SetNodeName(int32_t nodeID, std::string_view value) {
    // Only the id changes; the former text stays in the string table.
    nodeNameID.At(nodeID) = stringTable->AddString(value);
}

void BXmlNodeTable::SetAttributeValue(int32_t attributeID, std::string_view value) {
    attributeValueID.At(attributeID) = stringTable->AddString(value);
}

int32_t BXmlNodeTable::FindNameFrom(int32_t nodeID, int32_t nameID) const {
    // The string table also answers 0 for a text it lacks, so 0 must not match nodes with an empty
    // name.
    if (nameID == 0) return 0;
    while (nodeID && nodeNameID.At(nodeID) != nameID) nodeID = nodeNextSiblingID.At(nodeID);
    return nodeID;
}

int32_t BXmlNodeTable::FindNodeChildID(int32_t nodeID, int32_t nameID) const {
    return FindNameFrom(GetNodeFirstChildID(nodeID), nameID);
}

int32_t BXmlNodeTable::FindNodeSiblingID(int32_t nodeID, int32_t nameID) const {
    // Starts after nodeID, so that repeated calls move on from match to match.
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
    nodeIsTextNode.Reserve(nodeCapacity);
    for (BXmlList<int32_t>* list : {&nodeNameID, &nodeFirstChildID, &nodeNextSiblingID, &nodeFirstAttributeID,
                                    &nodeLastChildID, &nodeLastAttributeID})
        list->Reserve(nodeCapacity);
    for (BXmlList<int32_t>* list : {&attributeNameID, &attributeValueID, &attributeNextAttributeID})
        list->Reserve(attributeCapacity);
}

void BXmlNodeTable::Reset() {
    // Entry 0 goes as well: the next node and attribute created get id 0, which links take for
    // none. The string table keeps its texts.
    nodeIsTextNode.Clear();
    for (BXmlList<int32_t>* list :
         {&nodeNameID, &nodeFirstChildID, &nodeNextSiblingID, &nodeFirstAttributeID, &nodeLastChildID,
          &nodeLastAttributeID, &attributeNameID, &attributeValueID, &attributeNextAttributeID})
        list->Clear();
}

void BXmlNodeTable::CountStringIDs(std::vector<int32_t>& usage) const {
    // `usage` needs a counter for each string; `at` throws for an id beyond its end.
    for (const BXmlList<int32_t>* list : {&nodeNameID, &attributeNameID, &attributeValueID})
        for (int32_t i = 0; i < list->Count(); ++i) ++usage.at(static_cast<size_t>(list->At(i)));
}

void BXmlNodeTable::Write(BXmlBinaryWriter& writer, const std::vector<int32_t>& stringRemap) const {
    BXmlHelper::WriteBoolList(writer, nodeIsTextNode);
    BXmlHelper::WriteStringIDList(writer, nodeNameID, stringRemap);
    BXmlHelper::WriteIndexOffsetList(writer, nodeFirstChildID);
    BXmlHelper::WriteIndexOffsetList(writer, nodeNextSiblingID);
    BXmlHelper::WriteDeltaOffsetList(writer, nodeFirstAttributeID);
    BXmlHelper::WriteStringIDList(writer, attributeNameID, stringRemap);
    BXmlHelper::WriteStringIDList(writer, attributeValueID, stringRemap);
    BXmlHelper::WriteIndexOffsetList(writer, attributeNextAttributeID);
}

bool BXmlNodeTable::Read(BXmlBinaryReader& reader, int32_t stringCount) {
    // The lists are replaced directly, so after a false result the table may be half filled and
    // must not be used.
    nodeIsTextNode = BXmlHelper::ReadBoolList(reader);
    nodeNameID = BXmlHelper::ReadStringIDList(reader, stringCount);
    nodeFirstChildID = BXmlHelper::ReadIndexOffsetList(reader);
    nodeNextSiblingID = BXmlHelper::ReadIndexOffsetList(reader);
    nodeFirstAttributeID = BXmlHelper::ReadDeltaOffsetList(reader);
    attributeNameID = BXmlHelper::ReadStringIDList(reader, stringCount);
    attributeValueID = BXmlHelper::ReadStringIDList(reader, stringCount);
    attributeNextAttributeID = BXmlHelper::ReadIndexOffsetList(reader);

    const int32_t nodes = nodeIsTextNode.Count(), attributes = attributeNameID.Count();
    // Entry 0 of both kinds and the root at 1 have to be there.
    if (reader.HasFailed() || nodes < 2 || attributes < 1) return false;
    for (const BXmlList<int32_t>* list : {&nodeNameID, &nodeFirstChildID, &nodeNextSiblingID, &nodeFirstAttributeID})
        if (list->Count() != nodes) return false;
    for (const BXmlList<int32_t>* list : {&attributeValueID, &attributeNextAttributeID})
        if (list->Count() != attributes) return false;
    // The delta list was read without a limit, and FindChainEnds uses its ids as places unchecked.
    // As unsigned, negative ids are refused too.
    for (int32_t i = 0; i < nodes; ++i)
        if (static_cast<uint32_t>(nodeFirstAttributeID.Data()[i]) >= static_cast<uint32_t>(attributes)) return false;

    constexpr int32_t ROOT = 1;
    // Siblings of the root would belong to no parent's chain, so the check below would miss them.
    if (nodeNextSiblingID.Data()[ROOT]) return false;
    std::vector<bool> takenNodes(static_cast<size_t>(nodes));
    takenNodes[ROOT] = true;  // it is nobody's child
    // Since no id may stand in two places and the root in none, whatever can be reached from the
    // root forms a tree without loops.
    return FindChainEnds(nodeFirstChildID, nodeNextSiblingID, nodeLastChildID, std::move(takenNodes)) &&
           FindChainEnds(nodeFirstAttributeID, attributeNextAttributeID, nodeLastAttributeID,
                         std::vector<bool>(static_cast<size_t>(attributes)));
}

}  // namespace game
