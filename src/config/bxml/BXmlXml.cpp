/*
 * Carries trees between pugixml and the binary tables by appending nodes in document order.
 * Loading counts the XML nodes first to reserve room, then walks them again and appends each below
 * the innermost open element. Saving and cloning keep a stack of nodes, each with the parent that
 * its copy belongs to; the next sibling is pushed before the first child, so that children come
 * off first. The compression helpers read their whole source into memory.
 */
#include <istream>
#include <iterator>
#include <ostream>
#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "config/bxml/BXmlHelper.h"
#include "config/bxml/BXmlUtil.h"
#include "core/io/UtilCompression.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"

// Between binary and parsed XML documents, and from one binary document to another. Documents may be nested as deep as
// their file is long, so every walk keeps its own list of what is open.
namespace game {
namespace {

enum class XmlKind { Element, Text, Comment, Other };

struct OutputText : pugi::xml_writer {
    std::string text;
    void write(const void* data, size_t size) override { text.append(static_cast<const char*>(data), size); }
};

XmlKind KindOf(const pugi::xml_node& node) {
    switch (node.type()) {
        case pugi::node_element:
            return XmlKind::Element;
        case pugi::node_pcdata:
            return XmlKind::Text;
        case pugi::node_comment:
            return XmlKind::Comment;
        // CDATA ends up here as well, so its text isn't carried over, only logged.
        default:
            return XmlKind::Other;
    }
}

void WarnOfUnknownKind(const pugi::xml_node& node) {
    const char* const kind = node.type() == pugi::node_cdata         ? "CDATA"
                             : node.type() == pugi::node_pi          ? "ProcessingInstruction"
                             : node.type() == pugi::node_declaration ? "XmlDeclaration"
                                                                     : "DocumentType";
    OutputText outer;
    node.print(outer, "", pugi::format_raw);
    DBG::Log("[BXML] Unrecognized NodeType: {0} for XML: {1}", DBG::WARN, DBG::Main, kind, outer.text);
}

// Calls visit(child, kind) for every element and text below `top`, parents first, and leave() after the last child of
// each element.
template <class Visit, class Leave>
void WalkXml(const pugi::xml_node& top, const Visit& visit, const Leave& leave) {
    pugi::xml_node node = top.first_child();
    pugi::xml_node parent = top;
    while (true) {
        // No node means that the children of parent are done. With an element b and a text t below
        // top, the walk visits b, finds nothing in it, leaves b, visits t and returns, as t has no
        // sibling. So leave() also runs for an element without children.
        while (!node) {
            if (parent == top) return;
            leave();
            node = parent.next_sibling();
            parent = parent.parent();
        }
        const XmlKind kind = KindOf(node);
        if (kind == XmlKind::Other) WarnOfUnknownKind(node);
        if (kind == XmlKind::Element || kind == XmlKind::Text) visit(node, kind);
        if (kind == XmlKind::Element) {
            parent = node;
            node = node.first_child();
        } else {
            node = node.next_sibling();
        }
    }
}

void CopyAttributes(const pugi::xml_node& source, const BXmlNode& node) {
    for (const pugi::xml_attribute& attribute : source.attributes())
        node.AppendAttribute(attribute.name(), attribute.value());
}

}  // namespace

void BXmlHelper::LoadXmlNodeRecursive(const BXmlNode& node, const pugi::xml_node& source) {
    CopyAttributes(source, node);
    // The last entry is the element whose children are being read. Only elements are pushed, and
    // WalkXml calls leave() once for each of them, so `node` itself stays at the bottom.
    std::vector<BXmlNode> open{node};
    WalkXml(
        source,
        [&](const pugi::xml_node& child, XmlKind kind) {
            if (kind == XmlKind::Text) {
                open.back().AppendChild(child.value(), true);
                return;
            }
            open.push_back(open.back().AppendChild(child.name(), false));
            CopyAttributes(child, open.back());
        },
        [&] { open.pop_back(); });
}

// Adds to the counters without clearing them, so the caller must set them first. The node itself
// is counted too.
void BXmlHelper::XmlStats(const pugi::xml_node& node, int32_t& nodeCount, int32_t& attributeCount, int32_t& textCount) {
    const auto count = [&](const pugi::xml_node& counted, XmlKind kind) {
        ++(kind == XmlKind::Text ? textCount : nodeCount);
        for ([[maybe_unused]] const auto& attribute : counted.attributes()) ++attributeCount;
    };
    count(node, KindOf(node));
    WalkXml(node, count, [] {});
}

void BXmlHelper::TraversalStats(const BXmlNode& node, int32_t& nodeCount, int32_t& attributeCount, int32_t& textCount) {
    const auto count = [&](const BXmlNode& counted) {
        ++(counted.IsTextNode() ? textCount : nodeCount);
        attributeCount += counted.Attributes().Count();
    };
    count(node);
    for (const BXmlNode& child : node.AllDescendents()) count(child);
}

void BXmlHelper::SaveXmlNodeRecursive(const BXmlNode& node, pugi::xml_node& parent) {
    struct Open {
        BXmlNode node;
        pugi::xml_node parent;
    };
    // For a with the children b and d, and c below b, the list holds a, then b, then d and c. The
    // last entry is taken first, which gives the order a, b, c, d.
    std::vector<Open> open{{node, parent}};
    while (!open.empty()) {
        // This is a copy, because removing the entry and pushing others would invalidate a
        // reference to it.
        const Open next = open.back();
        open.pop_back();
        // The siblings of `node` itself aren't copied.
        if (next.node.id != node.id && next.node.NextSibling().IsValid())
            open.push_back({next.node.NextSibling(), next.parent});
        pugi::xml_node target = next.parent;
        if (next.node.IsTextNode()) {
            // A string_view needn't end in a zero, which pugixml's C strings require, hence the
            // std::string.
            target.append_child(pugi::node_pcdata).set_value(std::string(next.node.Name()).c_str());
            continue;
        }
        target = target.append_child(std::string(next.node.Name()).c_str());
        for (const BXmlAttribute& attribute : next.node.Attributes()) {
            const std::string name(attribute.Name());
            // A binary node may hold the same name twice, which XML forbids. The later value then
            // replaces the earlier one in its place.
            pugi::xml_attribute saved = target.attribute(name.c_str());
            if (!saved) saved = target.append_attribute(name.c_str());
            saved.set_value(std::string(attribute.Value()).c_str());
        }
        if (next.node.HasChildren()) open.push_back({next.node.FirstChild(), target});
    }
}

bool BXmlHelper::CompressGZIP(std::istream& source, std::ostream& destination) {
    // GZIP data has a header even for an empty source, so an empty result means failure.
    const std::string packed = Util::CompressGZIP(std::string(std::istreambuf_iterator<char>(source), {}));
    return !packed.empty() && destination << packed;
}

bool BXmlHelper::DecompressGZIP(std::istream& source, std::ostream& destination) {
    // Here the result is tested for presence, not for length, so unpacking to an empty text is a
    // success.
    const auto unpacked = Util::DecompressGZIP(std::string(std::istreambuf_iterator<char>(source), {}));
    return unpacked && destination << *unpacked;
}

void BXmlDocument::Load(const pugi::xml_document& source) {
    const pugi::xml_node root = source.document_element();
    // This comes before Reset, so a source without a root element leaves the old content alone.
    if (!root) throw ArgumentError("The XML document has no root element.");
    Reset(root.name());
    int32_t nodes = 0, attributes = 0;
    // Elements and texts go into one counter because both become node rows: a root with 3 elements
    // and 2 texts below it gives 6.
    BXmlHelper::XmlStats(root, nodes, attributes, nodes);
    EnsureCapacity(nodes + 10, attributes + 10);
    BXmlHelper::LoadXmlNodeRecursive(Root(), root);
}

void BXmlDocument::Save(pugi::xml_document& output) const {
    if (output.document_element()) throw InvalidOperationError("The XML document has a root element already.");
    BXmlHelper::SaveXmlNodeRecursive(Root(), output);
}

// `dst` must be neither `src` nor a node below it, since the walk follows links while it appends
// and would meet its own copies. Attributes are added behind those that `dst` has, even under the
// same name.
void BXmlUtil::CloneNode(const BXmlNode& src, const BXmlNode& dst) {
    const auto copyAttributes = [](const BXmlNode& from, const BXmlNode& to) {
        for (const BXmlAttribute& attribute : from.Attributes())
            to.AppendAttribute(attribute.Name(), attribute.Value());
    };
    if (src.IsNull() || dst.IsNull()) return;
    copyAttributes(src, dst);
    struct Open {
        BXmlNode node;
        BXmlNode parent;
    };
    std::vector<Open> open{{src.FirstChild(), dst}};
    while (!open.empty()) {
        const Open next = open.back();
        open.pop_back();
        if (next.node.IsNull()) continue;
        open.push_back({next.node.NextSibling(), next.parent});
        const BXmlNode copy = next.parent.AppendChild(next.node.Name(), next.node.IsTextNode());
        copyAttributes(next.node, copy);
        open.push_back({next.node.FirstChild(), copy});
    }
}

BXmlNode BXmlUtil::CloneSubtree(const BXmlNode& node) {
    const BXmlDocument copy(node.Name());
    CloneNode(node, copy.Root());
    return copy.Root();
}

BXmlNodeIterator BXmlUtil::CloneSubtree(const BXmlNodeIterator& nodes) {
    const BXmlDocument copy;
    // CloneNode copies attributes and what lies below, but not the node itself, so that is
    // appended first. The loop walks a copy of the iterator, and `nodes` stays where it was.
    for (const BXmlNode& node : nodes) CloneNode(node, copy.Root().AppendChild(node.Name(), node.IsTextNode()));
    return copy.Root().Children();
}

}  // namespace game
