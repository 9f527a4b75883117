#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "config/bxml/BXmlLists.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/BXmlStringTable.h"

namespace game {

// The nodes and attributes of a document as parallel lists over their ids. Id 0 stands for none. An id that a list
// lacks is an error, which is reported by an exception.
class BXmlNodeTable : public std::enable_shared_from_this<BXmlNodeTable> {
  public:
    explicit BXmlNodeTable(std::shared_ptr<BXmlStringTable> stringTable) : stringTable(std::move(stringTable)) {}

    int32_t CreateNode(std::string_view nodeName, bool isTextNode);
    int32_t CreateAttribute(std::string_view name, std::string_view value);
    BXmlNode AppendNodeChild(int32_t nodeID, std::string_view nodeName, bool isTextNode);
    int32_t AppendNodeAttribute(int32_t nodeID, std::string_view attributeName, std::string_view attributeValue);

    BXmlNode GetNode(int32_t nodeID);
    BXmlAttribute GetAttribute(int32_t attributeID);

    bool GetNodeIsTextNode(int32_t nodeID) const { return nodeIsTextNode.At(nodeID); }
    std::string_view GetNodeName(int32_t nodeID) const { return stringTable->GetString(nodeNameID.At(nodeID)); }
    bool GetNodeHasChildren(int32_t nodeID) const { return GetNodeFirstChildID(nodeID) != 0; }
    bool GetNodeHasAttributes(int32_t nodeID) const { return GetNodeFirstAttributeID(nodeID) != 0; }
    BXmlNode GetNodeFirstChild(int32_t nodeID) { return GetNode(GetNodeFirstChildID(nodeID)); }
    BXmlNode GetNodeLastChild(int32_t nodeID) { return GetNode(GetNodeLastChildID(nodeID)); }
    BXmlNode GetNodeNextSibling(int32_t nodeID) { return GetNode(GetNodeNextSiblingID(nodeID)); }
    BXmlAttribute GetNodeFirstAttribute(int32_t nodeID) { return GetAttribute(GetNodeFirstAttributeID(nodeID)); }
    BXmlAttribute GetNodeLastAttribute(int32_t nodeID) { return GetAttribute(GetNodeLastAttributeID(nodeID)); }
    int32_t GetNodeFirstChildID(int32_t nodeID) const { return nodeFirstChildID.At(nodeID); }
    int32_t GetNodeNextSiblingID(int32_t nodeID) const { return nodeNextSiblingID.At(nodeID); }
    int32_t GetNodeFirstAttributeID(int32_t nodeID) const { return nodeFirstAttributeID.At(nodeID); }
    void SetNodeName(int32_t nodeID, std::string_view value);

    std::string_view GetAttributeName(int32_t attributeID) const {
        return stringTable->GetString(attributeNameID.At(attributeID));
    }
    std::string_view GetAttributeValue(int32_t attributeID) const {
        return stringTable->GetString(attributeValueID.At(attributeID));
    }
    BXmlAttribute GetAttributeNextAttribute(int32_t id) { return GetAttribute(GetAttributeNextAttributeID(id)); }
    int32_t GetAttributeNextAttributeID(int32_t attributeID) const { return attributeNextAttributeID.At(attributeID); }
    void SetAttributeValue(int32_t attributeID, std::string_view value);

    int32_t FindNodeChildID(int32_t nodeID, int32_t nameID) const;
    int32_t FindNodeSiblingID(int32_t nodeID, int32_t nameID) const;  // from the next sibling on
    int32_t FindNodeAttributeID(int32_t nodeID, std::string_view attributeName) const;
    BXmlNode FindNodeChild(int32_t nodeID, std::string_view nodeName);
    BXmlNode FindNodeSibling(int32_t nodeID, std::string_view nodeName);
    BXmlAttribute FindNodeAttribute(int32_t nodeID, std::string_view attributeName);
    BXmlDescendents GetNodeDescendents(int32_t nodeID) { return {shared_from_this(), nodeID}; }
    int32_t GetStringID(std::string_view value) const { return stringTable->GetStringID(value); }

    int32_t NodeCount() const { return nodeNameID.Count(); }
    int32_t AttributeCount() const { return attributeNameID.Count(); }
    int32_t NodeCapacity() const { return nodeNameID.Capacity(); }
    int32_t AttributeCapacity() const { return attributeNameID.Capacity(); }
    void EnsureCapacity(int32_t nodeCapacity, int32_t attributeCapacity);
    void Reset();

    // Adds 1 for every place where a node or attribute uses a string.
    void CountStringIDs(std::vector<int32_t>& usage) const;
    void Write(BXmlBinaryWriter& writer, const std::vector<int32_t>& stringRemap) const;
    // Reads the lists and proves that they make a tree over stringCount strings: lists of one length, ids that exist,
    // no node or attribute in two places. False otherwise.
    bool Read(BXmlBinaryReader& reader, int32_t stringCount);

  private:
    int32_t GetNodeLastChildID(int32_t nodeID);
    int32_t GetNodeLastAttributeID(int32_t nodeID);
    int32_t FindNameFrom(int32_t nodeID, int32_t nameID) const;

    std::shared_ptr<BXmlStringTable> stringTable;

    BXmlIDList nodeIsTextNode;
    BXmlIDList nodeNameID;
    BXmlLinkList nodeFirstChildID;
    BXmlLinkList nodeNextSiblingID;
    BXmlIDList nodeFirstAttributeID;
    BXmlIDList nodeLastChildID;  // so that appending takes no walk; 0 also before the first need
    BXmlIDList nodeLastAttributeID;

    BXmlIDList attributeNameID;
    BXmlIDList attributeValueID;
    BXmlLinkList attributeNextAttributeID;
};

}  // namespace game
