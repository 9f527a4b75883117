/*
 * Builds one configuration document from the parts that a manifest lists. For each entry in turn,
 * a place under the root element is found or created, the part is loaded and parsed, and its
 * content is copied there or, for one format, converted by UniversityXmlConverter. A later entry
 * can address elements that an earlier one put in, so the order in the manifest matters. A failure
 * in a part is rethrown with its path, and no document is returned.
 */
#include "config/bxml/UtilAssembleXML.h"

#include <pugixml.hpp>

#include "config/bxml/UniversityXmlConverter.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"
#include "core/text/TextNumbers.h"
#include "engine/Assets.h"

namespace game {
namespace {

// Comments are dropped while parsing, so none ever reaches the result.
pugi::xml_document ParsePart(std::string_view text) {
    pugi::xml_document part;
    if (const pugi::xml_parse_result result = part.load_buffer(text.data(), text.size()); !result)
        throw ArgumentError(std::string(result.description()) + " at byte " + std::to_string(result.offset));
    return part;
}

std::string_view RequireAttribute(const pugi::xml_node& entry, const char* name) {
    const pugi::xml_attribute attribute = entry.attribute(name);
    if (!attribute) throw ArgumentError(std::string("An entry of the configuration's manifest has no ") + name);
    return attribute.value();
}

// Bytes from 0x80 up count as letters, which lets through names in UTF-8. Colons, slashes and
// other XPath signs are refused.
bool IsElementName(std::string_view name) {
    const auto isLetter = [](char c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; };
    const auto isStart = [&](char c) { return isLetter(c) || c == '_' || static_cast<uint8_t>(c) >= 0x80; };
    if (name.empty() || !isStart(name[0])) return false;
    for (char c : name)
        if (!isStart(c) && !(c >= '0' && c <= '9') && c != '-' && c != '.') return false;
    return true;
}

// For a child, parentNode is an XPath expression evaluated from config. If nothing matches, it
// serves as the name of a new element: "units" is created, while "units/unit" throws. Later
// entries with the same name then find that element.
pugi::xml_node FindTarget(pugi::xml_node config, const pugi::xml_node& entry, std::string_view type) {
    if (type == "parent") return config;
    if (type != "child") throw ArgumentError("unknown type: " + std::string(type));
    const std::string parentNode(RequireAttribute(entry, "parentNode"));
    pugi::xpath_node_set found = config.select_nodes(parentNode.c_str());
    if (found.empty()) {
        if (!IsElementName(parentNode)) throw ArgumentError("not a name for a new element: " + parentNode);
        return config.append_child(parentNode.c_str());
    }
    if (found.size() > 1) throw ArgumentError(" > 1 parent");
    // An expression can also match an attribute or a text, neither of which can hold a part.
    if (found.first().node().type() != pugi::node_element) throw ArgumentError("not an element: " + parentNode);
    return found.first().node();
}

void PlacePart(pugi::xml_node config, const pugi::xml_node& entry, std::string_view type, std::string_view path) {
    const pugi::xml_attribute format = entry.attribute("format");
    pugi::xml_node target = FindTarget(config, entry, type);
    // The asset's name is the path up to its first dot, or all of it if there is none.
    const std::string_view resource = path.substr(0, path.find('.'));
    const auto text = engine::Assets::Load<std::string>(resource);
    if (!text) DBG::Log("Missing child path when assembling xml: " + std::string(resource), DBG::ERROR);
    const pugi::xml_document part = text ? ParsePart(*text) : pugi::xml_document();
    const pugi::xml_node root = part.document_element();
    if (format) {
        // The conversion needs growths, costs and masters in the target, so entries that bring
        // them have to come earlier. Empty attributes are kept on this way, because the converter
        // throws on a missing one.
        if (std::string_view(format.value()) == "university_simple") UniversityXmlConverter::Assemble(target, root);
        return;
    }
    if (!root) throw ArgumentError("there is nothing in " + std::string(resource));
    Util::RemoveEmptyAttributesHelper(root);
    if (std::string_view(root.name()) != "parentContainer") {
        target.append_copy(root);
        return;
    }
    // A parentContainer only groups elements: its children are copied without it.
    for (const pugi::xml_node& child : root.children()) target.append_copy(child);
}

}  // namespace

pugi::xml_document Util::assembleXML(std::string_view xmlAssemblyConfig, bool isShipBuild) {
    const auto text = engine::Assets::Load<std::string>(xmlAssemblyConfig);
    if (!text) throw ArgumentError("There is no manifest " + std::string(xmlAssemblyConfig));
    const pugi::xml_document manifest = ParsePart(*text);
    pugi::xml_document assembled;
    const pugi::xml_node config = assembled.append_child("config");
    for (const pugi::xml_node& entry : manifest.document_element().children()) {
        // Only a text that ParseBool reads as false drops the entry, since a result without a
        // value does not equal false.
        if (isShipBuild && game::ParseBool(entry.attribute("isShipBuild").value()) == false) continue;
        const std::string_view type = RequireAttribute(entry, "type"), path = RequireAttribute(entry, "path");
        try {
            PlacePart(config, entry, type, path);
        } catch (const std::exception& cause) {
            throw ArgumentError("Error while parsing " + std::string(path) + "\n" + cause.what());
        }
    }
    return assembled;
}

void Util::RemoveEmptyAttributesHelper(const pugi::xml_node& node) {
    struct Remover : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node& visited) override {
            for (pugi::xml_attribute attribute = visited.first_attribute(), next; attribute; attribute = next) {
                // Fetched before the removal, after which the attribute can't be used.
                next = attribute.next_attribute();
                if (!*attribute.value()) visited.remove_attribute(attribute);
            }
            return true;
        }
        // traverse calls for_each for the descendants only, so the top node is handled here.
        bool begin(pugi::xml_node& top) override { return for_each(top); }
    } remover;
    pugi::xml_node(node).traverse(remover);
}

}  // namespace game
