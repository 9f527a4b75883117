/*
 * Turns configuration text into typed values. The readers that take a node look up an attribute
 * and pass its text on; numbers and bools meet in ParseValue, which picks the parser by type and
 * returns an empty optional for text it can't read. The default is put in only after that, by
 * ParseAttribute or by the Util parser that was called. ParseAttribute also logs malformed text,
 * while the number and bool parsers that take a bare text fall back without a log entry. Tags and
 * dates have parsers of their own, which the node readers share.
 */
#include "config/bxml/UtilBXml.h"

#include <array>
#include <limits>
#include <optional>
#include <type_traits>

#include "config/bxml/ParseAttribute.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "core/text/TextNumbers.h"

namespace game {
namespace {

// Takes out the commas between the digits before the point. False when a comma stands anywhere else.
bool RemoveGroupSeparators(std::string& text) {
    // The end of the whole part is the point or the exponent's e, whichever comes first. "1,000.5"
    // becomes "1000.5", while "1.0,5" and ",5" fail. Group lengths aren't checked, so "1,5" is
    // read as 15.
    const size_t point = text.find_first_of(".eE");
    const size_t firstDigit = text.find_first_of("0123456789");
    const size_t firstComma = text.find(',');
    if (firstComma == std::string::npos) return true;
    // Without a digit firstDigit is npos, the largest size_t, so a comma is refused then too.
    if (firstComma < firstDigit || (point != std::string::npos && text.find_last_of(',') > point)) return false;
    std::erase(text, ',');
    return true;
}

template <class T>
std::optional<T> ParseReal(std::string_view value) {
    std::string text(TrimBlanks(value));
    // These three spellings must match exactly, and come before the character filter because it
    // would refuse their letters.
    if (text == "Infinity") return std::numeric_limits<T>::infinity();
    if (text == "-Infinity") return -std::numeric_limits<T>::infinity();
    if (text == "NaN") return std::numeric_limits<T>::quiet_NaN();
    // The filter runs before ParseNumber, so "nan" or "0x10" is malformed here, whatever
    // ParseNumber would make of it.
    if (text.find_first_not_of("+-.,0123456789eE") != std::string::npos || !RemoveGroupSeparators(text))
        return std::nullopt;
    if (const auto number = ParseNumber<T>(text)) return number;
    // Too small for the type is 0, too large is malformed.
    if constexpr (sizeof(T) < sizeof(double)) {
        // A float that failed is tried again as a double to tell the two cases apart: "1e-50" is
        // below 1 and gives 0, while "1e50" is not and stays malformed. A double has no wider type
        // to try.
        const auto number = ParseNumber<double>(text);
        if (number && std::abs(*number) < 1) return T(0);
    }
    return std::nullopt;
}

template <class T>
std::optional<T> ParseValue(std::string_view text) {
    if constexpr (std::is_same_v<T, bool>) {
        // The digits are tested before the one-argument ParseBool gets the text. That is not
        // Util::ParseBool below, which itself ends up here.
        if (text == "0") return false;
        if (text == "1") return true;
        return ParseBool(text);
    } else if constexpr (std::is_floating_point_v<T>) {
        return ParseReal<T>(text);
    } else {
        return ParseNumber<T>(text);
    }
}

// The texts between separators, empty ones included; false unless there are `minimum` to N of them.
template <size_t N>
bool SplitFields(std::string_view text, char separator, size_t minimum, std::array<int32_t, N>& fields) {
    size_t count = 0;
    while (true) {
        const size_t end = text.find(separator);
        const auto number = ParseNumber<int32_t>(text.substr(0, end));
        // The count is tested before the write, which keeps a surplus field out of the array: with
        // N = 3, "1/2/3/4" fails at the 4. Fields read before a failure stay written, so use the
        // array only after a true result.
        if (count == N || !number) return false;
        fields[count++] = *number;
        // Fields that the text leaves out keep the caller's value: "12:30" with a minimum of 2
        // sets two of three.
        if (end == std::string_view::npos) return count >= minimum;
        text.remove_prefix(end + 1);
    }
}

}  // namespace

// Empty text gives the default silently, since leaving an attribute out is normal. Text that is
// there but can't be read gives the default too, with a log entry that names the attribute.
template <class T>
T ParseAttribute(std::string_view name, std::string_view text, T defaultValue) {
    const std::optional<T> value = ParseValue<T>(text);
    if (!value && !text.empty())
        DBG::Log("{0}=\"{1}\": expected {2}", DBG::ERROR, DBG::Main, name, text,
                 std::is_same_v<T, bool> ? "true or false" : "a number");
    return value.value_or(defaultValue);
}
// The template's body is in this source file, so other files link against these instantiations. A
// further type used elsewhere needs its own line here.
template bool ParseAttribute(std::string_view, std::string_view, bool);
template int32_t ParseAttribute(std::string_view, std::string_view, int32_t);
template float ParseAttribute(std::string_view, std::string_view, float);
template double ParseAttribute(std::string_view, std::string_view, double);

uint8_t Util::ParseByte(std::string_view value, uint8_t defaultValue) {
    return ParseValue<uint8_t>(value).value_or(defaultValue);
}
uint16_t Util::ParseUshort(std::string_view value, uint16_t defaultValue) {
    return ParseValue<uint16_t>(value).value_or(defaultValue);
}
int32_t Util::ParseInt(std::string_view value, int32_t defaultValue) {
    return ParseValue<int32_t>(value).value_or(defaultValue);
}
int64_t Util::ParseLong(std::string_view value, int64_t defaultValue) {
    return ParseValue<int64_t>(value).value_or(defaultValue);
}
float Util::ParseFloat(std::string_view value, float defaultValue) {
    return ParseValue<float>(value).value_or(defaultValue);
}
double Util::ParseDouble(std::string_view value, double defaultValue) {
    return ParseValue<double>(value).value_or(defaultValue);
}
bool Util::ParseBool(std::string_view value, bool defaultValue) {
    return ParseValue<bool>(value).value_or(defaultValue);
}

// Empty text returns before the lookup, so a missing attribute isn't reported as an unknown name.
TagEnum Util::ParseTagEnumNoEdit(std::string_view value) {
    return value.empty() ? TagEnum::NULL_TAG : Tag::GetTagFromString(value);
}

TagEnum Util::ParseTagEnum(std::string_view value, TagEnum defaultTag) {
    constexpr std::string_view PREFIX = "MAX_";
    if (value.empty()) return defaultTag;
    // An unknown name comes back as NULL_TAG and is replaced by the default, so callers can't tell
    // it from a missing one except by the log.
    const TagEnum tag = Tag::GetTagFromString(WithoutPart(value, PREFIX));
    return tag == TagEnum::NULL_TAG ? defaultTag : tag;
}

DateTime Util::ParseDateTime(std::string_view value) {
    using namespace std::chrono;
    value = TrimBlanks(value);
    const size_t blank = value.find_first_of(" \t\r\n\v\f");
    if (blank == std::string_view::npos) return MIN_DATE_TIME;
    // Both arrays start at zero, which supplies the seconds when the text has only hours and
    // minutes.
    std::array<int32_t, 3> date{}, time{};
    if (!SplitFields(value.substr(0, blank), '/', 3, date) ||
        !SplitFields(TrimBlanks(value.substr(blank)), ':', 2, time))
        return MIN_DATE_TIME;
    const auto [m, d, y] = date;
    const auto isWithin = [](int32_t number, int32_t lowest, int32_t highest) {
        return number >= lowest && number <= highest;
    };
    // The ranges are checked before the chrono types are built, because month and day hold only
    // small numbers and an oversized one could turn into a valid value.
    if (isWithin(y, 1, 9999) && isWithin(m, 1, 12) && isWithin(d, 1, 31) && isWithin(time[0], 0, 23) &&
        isWithin(time[1], 0, 59) && isWithin(time[2], 0, 59)) {
        // The variable hides the chrono type of the same name, hence the qualified
        // std::chrono::day. The ok() test then catches what the ranges let through: 2/30/2020 has
        // a valid month and day number but is no date.
        const year_month_day day(year(y), month(static_cast<unsigned>(m)), std::chrono::day(static_cast<unsigned>(d)));
        if (day.ok()) return sys_days(day) + hours(time[0]) + minutes(time[1]) + seconds(time[2]);
    }
    DBG::Log("No such date: {0}", DBG::WARN, DBG::Main, value);
    return MIN_DATE_TIME;
}

// An attribute that is present but empty can't be told from a missing one: both give the default.
std::string Util::BXmlString(const BXmlNode& node, std::string_view attr, std::string_view defaultValue) {
    const std::string_view value = node.FindAttributeValue(attr);
    return std::string(value.empty() ? defaultValue : value);
}
// In this group the type of defaultValue selects T, and with it the parser and its range.
uint8_t Util::BXmlByte(const BXmlNode& node, std::string_view attr, uint8_t defaultValue) {
    return ParseAttribute(attr, node.FindAttributeValue(attr), defaultValue);
}
uint16_t Util::BXmlUshort(const BXmlNode& node, std::string_view attr, uint16_t defaultValue) {
    return ParseAttribute(attr, node.FindAttributeValue(attr), defaultValue);
}
int32_t Util::BXmlInt(const BXmlNode& node, std::string_view attr, int32_t defaultValue) {
    return ParseAttribute(attr, node.FindAttributeValue(attr), defaultValue);
}
int64_t Util::BXmlLong(const BXmlNode& node, std::string_view attr, int64_t defaultValue) {
    return ParseAttribute(attr, node.FindAttributeValue(attr), defaultValue);
}
float Util::BXmlFloat(const BXmlNode& node, std::string_view attr, float defaultValue) {
    return ParseAttribute(attr, node.FindAttributeValue(attr), defaultValue);
}
double Util::BXmlDouble(const BXmlNode& node, std::string_view attr, double defaultValue) {
    return ParseAttribute(attr, node.FindAttributeValue(attr), defaultValue);
}
bool Util::BXmlBool(const BXmlNode& node, std::string_view attr, bool defaultValue) {
    return ParseAttribute(attr, node.FindAttributeValue(attr), defaultValue);
}

// Each component falls back on its own: with only x="2" present and defaults 0, 1, 0 the result is
// 2, 1, 0.
engine::Vector3 Util::BXmlVector3(const BXmlNode& node, std::string_view attrX, std::string_view attrY,
                                  std::string_view attrZ, float defaultX, float defaultY, float defaultZ) {
    return {BXmlFloat(node, attrX, defaultX), BXmlFloat(node, attrY, defaultY), BXmlFloat(node, attrZ, defaultZ)};
}

engine::Quaternion Util::BXmlQuaternion(const BXmlNode& node, std::string_view attrW, std::string_view attrX,
                                        std::string_view attrY, std::string_view attrZ, float defaultW, float defaultX,
                                        float defaultY, float defaultZ) {
    // The parameters start with w, but the initializer ends with it. Keep this order when editing,
    // as all four are floats and the compiler wouldn't notice a swap.
    return {BXmlFloat(node, attrX, defaultX), BXmlFloat(node, attrY, defaultY), BXmlFloat(node, attrZ, defaultZ),
            BXmlFloat(node, attrW, defaultW)};
}

TagEnum Util::BXmlTagEnumNoEdit(const BXmlNode& node, std::string_view attr) {
    return ParseTagEnumNoEdit(node.FindAttributeValue(attr));
}
TagEnum Util::BXmlTagEnum(const BXmlNode& node, std::string_view attr, TagEnum defaultTag) {
    return ParseTagEnum(node.FindAttributeValue(attr), defaultTag);
}
DateTime Util::BXmlDateTime(const BXmlNode& node, std::string_view attr) {
    return ParseDateTime(node.FindAttributeValue(attr));
}

// An unknown or missing tag is kept as NULL_TAG, so the list has one entry for each "element"
// child, in the order FindChildren gives.
std::vector<TagEnum> Util::BXml2StatList(const BXmlNode& xml) {
    std::vector<TagEnum> stats;
    for (const BXmlNode& element : xml.FindChildren("element"))
        stats.push_back(BXmlTagEnum(element, "value", TagEnum::NULL_TAG));
    return stats;
}

LocID Util::BXmlLocID(const BXmlNode& node, std::string_view textAttr, std::string_view locIDAttr, bool shouldHandoff) {
    LocID id{BXmlInt(node, locIDAttr, 0)};
    // The hook gets id by reference and runs before the return, so the caller receives the number
    // it leaves there. Until a hook is installed, the number read from the node is returned.
    if (shouldHandoff && HandoffConfigText) HandoffConfigText(node.FindAttributeValue(textAttr), id);
    return id;
}

}  // namespace game
