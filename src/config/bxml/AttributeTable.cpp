#include "config/bxml/AttributeTable.h"

#include "config/bxml/ParseAttribute.h"
#include "core/log/Errors.h"
#include "core/text/TextFormat.h"

namespace game {

int32_t CheckedCount(std::string_view name, int32_t count) {
    constexpr int32_t MOST = 10'000;
    if (count < 0 || count > MOST)
        throw ArgumentError(TextFormat::Format("{0} is {1}, expected 0 to {2}", name, count, MOST));
    return count;
}

void AttributeText::ReadInto(bool& field) const {
    field = ParseAttribute(key, text, field);
}

void AttributeText::ReadInto(int32_t& field) const {
    field = ParseAttribute(key, text, unreadable.value_or(field));
    if (form == AttributeForms::COUNT) CheckedCount(key, field);
}

void AttributeText::ReadInto(float& field) const {
    field = ParseAttribute(key, text, unreadable ? static_cast<float>(*unreadable) : field);
    if (form == AttributeForms::WHOLE) field = static_cast<float>(engine::RoundTowardZero(field));
}

void AttributeText::ReadInto(double& field) const {
    field = ParseAttribute(key, text, unreadable ? *unreadable : field);
    if (form == AttributeForms::WHOLE) field = static_cast<double>(engine::RoundTowardZero<int64_t>(field));
}

void AttributeText::ReadInto(TagEnum& field) const {
    field = form == AttributeForms::EXACT ? Util::ParseTagEnumNoEdit(text) : Util::ParseTagEnum(text, field);
}

void ThrowInEntry(std::string_view sort, std::string_view name, const std::exception& error) {
    throw ArgumentError(TextFormat::Format("{0} {1}: {2}", sort, name, error.what()));
}

}  // namespace game
