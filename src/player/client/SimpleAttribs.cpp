/*
 * Holds each attribute as text, so numbers are formatted when set and parsed when read, and a save
 * is a map of the same pairs.
 */
#include "player/client/SimpleAttribs.h"

#include <fmt/format.h>

#include "core/io/JsonValue.h"
#include "core/text/TextNumbers.h"

namespace game {

std::string_view SimpleAttribs::Get(std::string_view key) const {
    const std::string* value = attribs.Find(key);
    // The view points into the stored string, so use it before that attribute is changed or
    // removed.
    return value ? std::string_view(*value) : std::string_view();
}

double SimpleAttribs::GetNumber(std::string_view key) const {
    return ParseNumber<double>(Get(key)).value_or(0);
}

void SimpleAttribs::Set(std::string_view key, std::string_view value) {
    attribs.Set(std::string(key), std::string(value));
}

void SimpleAttribs::SetNumber(std::string_view key, double value) {
    // Fifteen significant digits keep a 13-digit whole number exact and without an exponent.
    Set(key, fmt::format("{:.15g}", value));
}

JsonValue SimpleAttribs::GetSaveData() const {
    JsonValue save = JsonValue::MakeMap();
    for (const auto& [key, value] : attribs) save.Set(key, value);
    return save;
}

void SimpleAttribs::LoadData(const JsonValue& save) {
    for (const auto& [key, value] : save.Entries())
        if (const std::string* text = value.AsText()) Set(key, *text);
}

}  // namespace game
