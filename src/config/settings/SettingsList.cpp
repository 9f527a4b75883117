/*
 * Builds the list of settings with their default texts. ListSettings defines the macros used by
 * All.inc so that each line there becomes a call of add, which keeps the order of that file. The
 * WriteSetting overloads turn values into text, and WriteForm supplies a text for settings read
 * from whole nodes.
 */
#include "config/settings/SettingsList.h"

#include <fmt/format.h>

#include <algorithm>

#include "config/settings/AllSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/TagEnum.h"

namespace game {
namespace {

std::string WriteSetting(const std::string& value) {
    return value;
}
// Preferred over the template below, which would write "true" or "false".
std::string WriteSetting(bool value) {
    return value ? "1" : "0";
}
// NULL_TAG is written as an empty text instead of its name.
std::string WriteSetting(TagEnum value) {
    return value == TagEnum::NULL_TAG ? std::string() : ToText(value);
}
std::string WriteSetting(BinaryDataFormat value) {
    return std::string(ToText(value));
}
std::string WriteSetting(setting::Hundredths value) {
    return fmt::format("{}", static_cast<float>(value));
}
template <class Number>
    requires std::is_arithmetic_v<Number>
std::string WriteSetting(Number value) {
    return fmt::format("{}", value);
}

// Returns a valid value for the forms that require one.
std::string WriteForm(std::string_view form) {
    const bool isPair = form == "Position" || form == "LowOfPair" || form == "HighOfPair";
    return isPair ? "0,0" : form == "RatingPromptDays" ? "14,30,322" : "";
}

// Returns the value that a load gives for a missing entry. If that is only the type's default, returns the built-in
// value.
template <class T>
std::string WriteDefault(const T& builtIn, const T& ifAbsent) {
    return WriteSetting(ifAbsent == T{} ? builtIn : ifAbsent);
}

}  // namespace

std::vector<SettingEntry> ListSettings() {
    std::vector<SettingEntry> list;
    std::string_view topic;
    const auto add = [&](std::string_view attribute, std::string_view key, std::string value) {
        const auto isSame = [&](const SettingEntry& entry) { return entry.key == key && entry.attribute == attribute; };
        // The first entry wins. The same key under "attrib" and under "tag" counts as two
        // settings.
        if (std::ranges::none_of(list, isSame)) list.push_back({topic, attribute, key, std::move(value)});
    };
#define TOPIC(title) topic = title;
// Naming setting::type converts both arguments to the storage type, which then picks the
// WriteSetting overload.
#define BY_NAME(type, key, field, builtIn, ifAbsent) \
    add("attrib", #key, WriteDefault<setting::type>(builtIn, ifAbsent));
#define BY_TAG(type, key, field, builtIn) add("tag", #key, WriteSetting(setting::type{builtIn}));
#define NODE_BY_NAME(form, key, field) add("attrib", #key, WriteForm(#form));
#define NODE_BY_TAG(form, key, field) add("tag", #key, WriteForm(#form));
#include "config/settings/All.inc"
    // Added by hand after the include, so it comes last unless All.inc already lists it.
    topic = "Buy-through costs";
    add("attrib", "UseCodeCosts", "1");
    return list;
}

}  // namespace game
