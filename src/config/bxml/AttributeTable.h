#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "config/bxml/UtilBXml.h"

namespace game {

// Readers for records with many attributes: a table says which attribute sets which field, the field's type says how.
//
//     constexpr AttributeRow<Trap> TRAP_ATTRIBUTES[] = {{"radius", &Trap::radius}, {"fx", &Trap::fx, EXACT}};
//     ReadAttributes<Trap>(node, trap, TRAP_ATTRIBUTES);
namespace AttributeForms {
enum AttributeForm {
    PLAIN,
    EXACT,  // a tag, with any "MAX_" left in its name
    WHOLE,  // a real number, cut toward zero
    COUNT,  // a number of loop rounds, so its range is checked: see CheckedCount
};
}

template <class Record>
struct AttributeRow {
    std::string_view key;
    std::variant<bool Record::*, int32_t Record::*, float Record::*, double Record::*, TagEnum Record::*,
                 std::string Record::*, std::optional<std::string> Record::*>
        field;
    AttributeForms::AttributeForm form = AttributeForms::PLAIN;
    std::optional<int32_t> unreadable = {};  // value for a malformed number; without it the field stays as it is
};

// Returns the count. Throws an error with its name if it is below 0 or above 10,000.
int32_t CheckedCount(std::string_view name, int32_t count);

struct AttributeText {
    std::string_view key, text;
    AttributeForms::AttributeForm form;
    std::optional<int32_t> unreadable;

    void ReadInto(bool& field) const;
    void ReadInto(int32_t& field) const;
    void ReadInto(float& field) const;
    void ReadInto(double& field) const;
    void ReadInto(TagEnum& field) const;
    void ReadInto(std::string& field) const { field = text; }
    void ReadInto(std::optional<std::string>& field) const { field = text; }
};

// Reads the node's attributes in their order, and ignores those that the table lacks.
template <class Record>
void ReadAttributes(const BXmlNode& node, Record& record, std::span<const AttributeRow<Record>> table) {
    for (const BXmlAttribute& attribute : node.Attributes()) {
        const std::string_view key = attribute.Name();
        const auto row = std::find_if(table.begin(), table.end(), [key](const auto& row) { return row.key == key; });
        if (row == table.end()) continue;
        const AttributeText text{key, attribute.Value(), row->form, row->unreadable};
        std::visit([&](auto field) { text.ReadInto(record.*field); }, row->field);
    }
}

// Returns the result of `read`. If it fails, the message begins with the entry: "troop archer: level 3: …".
[[noreturn]] void ThrowInEntry(std::string_view sort, std::string_view name, const std::exception& error);
template <class Read>
auto ReadEntry(std::string_view sort, std::string_view name, const Read& read) {
    try {
        return read();
    } catch (const std::exception& error) {
        ThrowInEntry(sort, name, error);
    }
}

}  // namespace game
