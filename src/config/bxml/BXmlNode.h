#pragma once

#include <cstdint>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace game {

class BXmlNodeTable;

// Lets a range-based for loop use one of the iterators below, without moving the iterator itself.
template <class Iterator>
class BXmlCursor {
  public:
    explicit BXmlCursor(Iterator position) : m_position(std::move(position)), m_more(m_position.MoveNext()) {}
    auto operator*() const { return m_position.Current(); }
    BXmlCursor& operator++() {
        m_more = m_position.MoveNext();
        return *this;
    }
    bool operator==(std::default_sentinel_t) const { return !m_more; }

  private:
    Iterator m_position;
    bool m_more;
};

// Handles to an attribute and a node of a BXmlDocument: a table and an id. They keep the table alive, so they outlive
// the document; texts that they hand out live as long. The null handle, id 0, returns empty values.
struct BXmlAttribute {
    std::shared_ptr<BXmlNodeTable> owner;
    int32_t id = 0;

    static const BXmlAttribute NullAttribute;

    bool IsNull() const { return id == 0; }
    bool IsValid() const { return id != 0; }
    std::string_view Name() const;
    std::string_view Value() const;
    BXmlAttribute NextAttribute() const;
    void SetValue(std::string_view value) const;
    std::string ToString() const;  // name=value
};

// The attributes of a node in their order: for (BXmlAttribute attribute : node.Attributes())
struct BXmlAttributeIterator {
    std::shared_ptr<BXmlNodeTable> owner;
    int32_t nodeID = 0;
    int32_t currentAttributeID = 0;
    bool firstMove = false;

    static const BXmlAttributeIterator NullIterator;

    BXmlAttributeIterator() = default;
    BXmlAttributeIterator(std::shared_ptr<BXmlNodeTable> owner, int32_t nodeID)
        : owner(std::move(owner)), nodeID(nodeID), firstMove(true) {}

    bool IsNull() const { return !owner; }
    bool IsValid() const { return !IsNull(); }
    bool MoveNext();
    BXmlAttribute Current() const;
    BXmlAttributeIterator GetEnumerator() const { return *this; }
    int32_t Count() const;
    std::string ToString() const;  // {name=value, name=value}: what is still to come

    BXmlCursor<BXmlAttributeIterator> begin() const { return BXmlCursor(*this); }
    std::default_sentinel_t end() const { return {}; }
};

struct BXmlNodeIterator;
class BXmlDescendents;

struct BXmlNode {
    std::shared_ptr<BXmlNodeTable> owner;
    int32_t id = 0;

    static const BXmlNode NullNode;

    bool IsNull() const { return id == 0; }
    bool IsValid() const { return id != 0; }
    bool IsTextNode() const;
    std::string_view Name() const;  // of a text node its text
    bool HasChildren() const;
    bool HasAttributes() const;

    BXmlNode FirstChild() const;
    BXmlNode LastChild() const;
    BXmlNode NextSibling() const;
    BXmlNode FindChild(std::string_view name) const;
    BXmlNode FindSibling(std::string_view name) const;  // from the next one on
    BXmlNodeIterator Children() const;
    BXmlNodeIterator FindChildren(std::string_view name) const;
    BXmlDescendents AllDescendents() const;  // children before the siblings that follow

    BXmlAttribute FirstAttribute() const;
    BXmlAttribute LastAttribute() const;
    BXmlAttribute FindAttribute(std::string_view name) const;
    // The value of that attribute; the empty text without one. Cheaper than by way of the handle.
    std::string_view FindAttributeValue(std::string_view name) const;
    BXmlAttributeIterator Attributes() const;

    BXmlNode AppendChild(std::string_view nodeName, bool isTextNode = false) const;
    void AppendAttribute(std::string_view attributeName, std::string_view attributeValue) const;

    std::string ToString() const;  // the name, or "null"
};

// The children of a node in their order, all or those of one name: for (BXmlNode child : node.FindChildren("troop"))
struct BXmlNodeIterator {
    std::shared_ptr<BXmlNodeTable> owner;
    int32_t currentID = 0;
    int32_t searchNameID = 0;
    bool firstMove = false;

    static const BXmlNodeIterator NullIterator;

    BXmlNodeIterator() = default;
    BXmlNodeIterator(std::shared_ptr<BXmlNodeTable> owner, int32_t id)
        : owner(std::move(owner)), currentID(id), firstMove(true) {}
    BXmlNodeIterator(std::shared_ptr<BXmlNodeTable> owner, int32_t id, std::string_view searchName);

    bool IsNull() const { return !owner; }
    bool IsValid() const { return !IsNull(); }
    bool MoveNext();
    BXmlNode Current() const;
    BXmlNodeIterator GetEnumerator() const { return *this; }
    int32_t Count() const;  // for an iterator that has not moved

    BXmlCursor<BXmlNodeIterator> begin() const { return BXmlCursor(*this); }
    std::default_sentinel_t end() const { return {}; }
};

// Every node below one node, found step by step while it is walked. Each walk starts anew.
class BXmlDescendents {
  public:
    BXmlDescendents() = default;
    BXmlDescendents(std::shared_ptr<BXmlNodeTable> owner, int32_t nodeID);

    bool MoveNext();
    BXmlNode Current() const { return {m_owner, m_currentID}; }

    BXmlCursor<BXmlDescendents> begin() const { return BXmlCursor(*this); }
    std::default_sentinel_t end() const { return {}; }

  private:
    std::shared_ptr<BXmlNodeTable> m_owner;
    std::vector<int32_t> m_open;  // nodes whose turn is still to come; 0 where a chain ended
    int32_t m_currentID = 0;
};

}  // namespace game
