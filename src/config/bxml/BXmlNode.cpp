#include "config/bxml/BXmlNode.h"

#include "config/bxml/BXmlHelper.h"
#include "config/bxml/BXmlNodeTable.h"

namespace game {

const BXmlAttribute BXmlAttribute::NullAttribute;
const BXmlAttributeIterator BXmlAttributeIterator::NullIterator;
const BXmlNode BXmlNode::NullNode;
const BXmlNodeIterator BXmlNodeIterator::NullIterator;

std::string_view BXmlAttribute::Name() const {
    return id ? owner->GetAttributeName(id) : std::string_view();
}
std::string_view BXmlAttribute::Value() const {
    return id ? owner->GetAttributeValue(id) : std::string_view();
}
BXmlAttribute BXmlAttribute::NextAttribute() const {
    return id ? owner->GetAttributeNextAttribute(id) : NullAttribute;
}
void BXmlAttribute::SetValue(std::string_view value) const {
    if (id) owner->SetAttributeValue(id, value);
}
std::string BXmlAttribute::ToString() const {
    return id ? std::string(Name()).append("=").append(Value()) : "null";
}

bool BXmlAttributeIterator::MoveNext() {
    if (nodeID == 0 || !owner) return false;
    currentAttributeID = firstMove            ? owner->GetNodeFirstAttributeID(nodeID)
                         : currentAttributeID ? owner->GetAttributeNextAttributeID(currentAttributeID)
                                              : 0;
    firstMove = false;
    return currentAttributeID != 0;
}
BXmlAttribute BXmlAttributeIterator::Current() const {
    if (!owner) ThrowInvalidOperation("The iterator has no table.");
    return owner->GetAttribute(currentAttributeID);
}
int32_t BXmlAttributeIterator::Count() const {
    int32_t count = 0;
    if (nodeID == 0 || !owner) return count;
    for (int32_t id = owner->GetNodeFirstAttributeID(nodeID); id; id = owner->GetAttributeNextAttributeID(id)) ++count;
    return count;
}
std::string BXmlAttributeIterator::ToString() const {
    return BXmlHelper::ToStringEnumerable(*this);
}

bool BXmlNode::IsTextNode() const {
    return id && owner->GetNodeIsTextNode(id);
}
std::string_view BXmlNode::Name() const {
    return id ? owner->GetNodeName(id) : std::string_view();
}
bool BXmlNode::HasChildren() const {
    return id && owner->GetNodeHasChildren(id);
}
bool BXmlNode::HasAttributes() const {
    return id && owner->GetNodeHasAttributes(id);
}
BXmlNode BXmlNode::FirstChild() const {
    return id ? owner->GetNodeFirstChild(id) : NullNode;
}
BXmlNode BXmlNode::LastChild() const {
    return id ? owner->GetNodeLastChild(id) : NullNode;
}
BXmlNode BXmlNode::NextSibling() const {
    return id ? owner->GetNodeNextSibling(id) : NullNode;
}
BXmlNode BXmlNode::FindChild(std::string_view name) const {
    return id ? owner->FindNodeChild(id, name) : NullNode;
}
BXmlNode BXmlNode::FindSibling(std::string_view name) const {
    return id ? owner->FindNodeSibling(id, name) : NullNode;
}
BXmlNodeIterator BXmlNode::Children() const {
    return id ? BXmlNodeIterator(owner, id) : BXmlNodeIterator::NullIterator;
}
BXmlNodeIterator BXmlNode::FindChildren(std::string_view name) const {
    return id ? BXmlNodeIterator(owner, id, name) : BXmlNodeIterator::NullIterator;
}
BXmlDescendents BXmlNode::AllDescendents() const {
    return id ? owner->GetNodeDescendents(id) : BXmlDescendents();
}
BXmlAttribute BXmlNode::FirstAttribute() const {
    return id ? owner->GetNodeFirstAttribute(id) : BXmlAttribute::NullAttribute;
}
BXmlAttribute BXmlNode::LastAttribute() const {
    return id ? owner->GetNodeLastAttribute(id) : BXmlAttribute::NullAttribute;
}
BXmlAttribute BXmlNode::FindAttribute(std::string_view name) const {
    return id ? owner->FindNodeAttribute(id, name) : BXmlAttribute::NullAttribute;
}
std::string_view BXmlNode::FindAttributeValue(std::string_view name) const {
    const int32_t attributeID = id ? owner->FindNodeAttributeID(id, name) : 0;
    return attributeID ? owner->GetAttributeValue(attributeID) : std::string_view();
}
BXmlAttributeIterator BXmlNode::Attributes() const {
    return id ? BXmlAttributeIterator(owner, id) : BXmlAttributeIterator::NullIterator;
}
BXmlNode BXmlNode::AppendChild(std::string_view nodeName, bool isTextNode) const {
    return id ? owner->AppendNodeChild(id, nodeName, isTextNode) : NullNode;
}
void BXmlNode::AppendAttribute(std::string_view attributeName, std::string_view attributeValue) const {
    if (id) owner->AppendNodeAttribute(id, attributeName, attributeValue);
}
std::string BXmlNode::ToString() const {
    return id ? std::string(Name()) : "null";
}

BXmlNodeIterator::BXmlNodeIterator(std::shared_ptr<BXmlNodeTable> table, int32_t id, std::string_view searchName)
    : BXmlNodeIterator(std::move(table), id) {
    searchNameID = owner ? owner->GetStringID(searchName) : 0;
    if (searchNameID == 0) currentID = 0;  // a name that the document never held
}
bool BXmlNodeIterator::MoveNext() {
    if (currentID == 0 || !owner) return false;
    if (searchNameID)
        currentID = firstMove ? owner->FindNodeChildID(currentID, searchNameID)
                              : owner->FindNodeSiblingID(currentID, searchNameID);
    else
        currentID = firstMove ? owner->GetNodeFirstChildID(currentID) : owner->GetNodeNextSiblingID(currentID);
    firstMove = false;
    return currentID != 0;
}
BXmlNode BXmlNodeIterator::Current() const {
    if (!owner) ThrowInvalidOperation("The iterator has no table.");
    return owner->GetNode(currentID);
}
int32_t BXmlNodeIterator::Count() const {
    int32_t count = 0;
    BXmlNodeIterator walk = *this;
    walk.firstMove = true;
    while (walk.MoveNext()) ++count;
    return count;
}

BXmlDescendents::BXmlDescendents(std::shared_ptr<BXmlNodeTable> owner, int32_t nodeID) : m_owner(std::move(owner)) {
    if (nodeID) m_open.push_back(m_owner->GetNodeFirstChildID(nodeID));
}
bool BXmlDescendents::MoveNext() {
    if (m_currentID) {
        m_open.push_back(m_owner->GetNodeNextSiblingID(m_currentID));
        m_open.push_back(m_owner->GetNodeFirstChildID(m_currentID));
    }
    m_currentID = 0;
    while (!m_open.empty() && m_currentID == 0) {
        m_currentID = m_open.back();
        m_open.pop_back();
    }
    return m_currentID != 0;
}

}  // namespace game
