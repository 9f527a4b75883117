/*
 * Turns an XML description into a tree of entries and checks each value when it is asked for.
 * ReadEntries copies names and values out of the document, so entries outlive it, but they point
 * to the Problems, which must outlive them. A getter's default counts only when the attribute is
 * absent; a value that is present but wrong is still reported.
 */
#include "build/Entry.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <pugixml.hpp>

namespace databuilder {
namespace {

// The whole text must be the number: "12px" fails because reading stops before the end, and so
// does a leading space. from_chars accepts "inf" and "nan", hence the test for finite values.
bool ParseNumber(std::string_view text, double& value) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() && std::isfinite(value);
}

bool ParseColour(std::string_view text, Rgb& value) {
    uint32_t bits = 0;
    // The length is checked first, as the code below reads exactly six characters after the '#'.
    if (text.size() != 7 || text[0] != '#') return false;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + 7, bits, 16);
    value = Hex(bits);
    return error == std::errc() && end == text.data() + 7;
}

}  // namespace

Entry::Entry(const pugi::xml_node& node, const std::string& file, const std::string& parent, Problems& problems)
    : m_file(file), m_kind(node.name()), m_id(node.attribute("id").value()), m_problems(&problems) {
    // An element without an id is named after its parent and place: a `sound` that is the second
    // child of `archer` becomes "archer[2]/sound". This must come before the children are read,
    // since their names build on it.
    if (m_id.empty()) m_id = (parent.empty() ? "" : parent + "/") + m_kind;
    for (const auto& attribute : node.attributes()) m_values.emplace_back(attribute.name(), attribute.value());
    int place = 0;
    for (const auto& child : node.children()) {
        // Comments and text between the elements are skipped and don't use up a place.
        if (child.type() != pugi::node_element) continue;
        m_children.push_back(Entry(child, file, fmt::format("{}[{}]", m_id, ++place), problems));
    }
}

// The pointer leads into m_values, which doesn't change after construction, so it holds as long as
// the entry does.
const std::string* Entry::Find(std::string_view name) const {
    const auto found = std::find_if(m_values.begin(), m_values.end(), [&](const auto& v) { return v.first == name; });
    return found == m_values.end() ? nullptr : &found->second;
}

bool Entry::Has(std::string_view name) const {
    return Find(name) != nullptr;
}

void Entry::Complain(const std::string& message) const {
    m_problems->Add(m_file, m_id, message);
}

std::string Entry::Text(std::string_view name) const {
    const auto* value = Find(name);
    if (!value || value->empty()) Complain(fmt::format("{}: expected a text, found nothing", name));
    return value ? *value : "";
}

std::string Entry::Text(std::string_view name, const std::string& standard) const {
    return Has(name) ? Text(name) : standard;
}

double Entry::Number(std::string_view name, double low, double high) const {
    const auto* value = Find(name);
    double number = low;
    // A value out of range isn't clamped to the nearer end: with 1 to 10, "12" is reported and
    // gives 1.
    if (!value || !ParseNumber(*value, number) || number < low || number > high) {
        Complain(fmt::format("{}: expected a number from {} to {}, found '{}'", name, low, high, value ? *value : ""));
        return low;
    }
    return number;
}

double Entry::Number(std::string_view name, double low, double high, double standard) const {
    return Has(name) ? Number(name, low, high) : standard;
}

std::pair<double, double> Entry::Pair(std::string_view name, double low, double high) const {
    const std::string text = Find(name) ? *Find(name) : "";
    const auto space = text.find(' ');
    double first = 0, second = 0;
    const auto inRange = [&](double number) { return number >= low && number <= high; };
    // The test for a space is what refuses a single number: without it, "5" would be read as both
    // halves. Two spaces fail as well, since the second half then starts with one.
    if (space == std::string::npos || !ParseNumber(std::string_view(text).substr(0, space), first) ||
        !ParseNumber(std::string_view(text).substr(space + 1), second) || !inRange(first) || !inRange(second)) {
        Complain(fmt::format("{}: expected two numbers from {} to {}, found '{}'", name, low, high, text));
        return {low, low};
    }
    return {first, second};
}

Rgb Entry::Colour(std::string_view name) const {
    const auto* value = Find(name);
    Rgb colour;
    if (!value || !ParseColour(*value, colour))
        Complain(fmt::format("{}: expected a colour such as #c4532f, found '{}'", name, value ? *value : ""));
    return colour;
}

Rgb Entry::Colour(std::string_view name, Rgb standard) const {
    return Has(name) ? Colour(name) : standard;
}

int Entry::Choice(std::string_view name, const std::vector<std::string_view>& choices, int standard) const {
    const auto* value = Find(name);
    // With the standard at -1 the attribute is required. A wrong value is reported even if there
    // is a standard, and gives index 0.
    if (!value && standard >= 0) return standard;
    const auto found = value ? std::find(choices.begin(), choices.end(), *value) : choices.end();
    if (found == choices.end()) {
        Complain(
            fmt::format("{}: expected one of {}, found '{}'", name, fmt::join(choices, ", "), value ? *value : ""));
        return 0;
    }
    return int(found - choices.begin());
}

// Looks at this entry's own attributes only; children need their own call.
void Entry::Allow(const std::vector<std::string_view>& names) const {
    for (const auto& [name, value] : m_values)
        if (name != "id" && std::find(names.begin(), names.end(), name) == names.end())
            Complain(fmt::format("{}: unknown; expected one of {}", name, fmt::join(names, ", ")));
}

std::vector<Entry> ReadEntries(const std::string& file, Problems& problems) {
    pugi::xml_document document;
    const auto result = document.load_file(file.c_str());
    if (!result) {
        problems.Add(file, "",
                     fmt::format("expected an XML document: {} at byte {}", result.description(), result.offset));
        return {};
    }
    std::vector<Entry> entries;
    std::vector<std::string> ids;
    for (const auto& node : document.document_element().children()) {
        if (node.type() != pugi::node_element) continue;
        // The constructor is private and open to this friend, so the entry is made here and then
        // moved in; emplace_back would have to construct it from outside.
        entries.push_back(Entry(node, file, "", problems));
        // The kind is part of the key, so a unit and a building may share an id. Two elements of
        // one kind without ids both take the kind as their id and are reported too. A duplicate
        // stays in the list.
        const std::string id = entries.back().m_kind + " " + entries.back().m_id;
        if (std::find(ids.begin(), ids.end(), id) != ids.end()) entries.back().Complain("the id is used twice");
        ids.push_back(id);
    }
    return entries;
}

}  // namespace databuilder
