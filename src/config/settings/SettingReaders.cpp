/*
 * Reads settings held in a single "value" attribute, plus two that are delegated to SettingsHooks.
 * The ReadValue overloads replace bad input with a fallback and report nothing. The functions that
 * return a Fault split the text at commas and detect bad parts by parsing with a fallback that a
 * good value wouldn't give.
 */
#include "config/settings/SettingReaders.h"

#include <fmt/format.h>

#include <cmath>
#include <limits>

#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVarsHooks.h"
#include "config/tags/TagEnum.h"
#include "core/io/RVGUtil.h"

namespace game::setting {
namespace {

// Returns at least one part, so callers may use parts[0] unchecked. Empty parts are kept: "1,,2"
// gives "1", "" and "2". Spaces aren't trimmed.
std::vector<std::string> SplitSetting(const std::string& text) {
    std::vector<std::string> parts(1);
    for (const char c : text) {
        if (c == ',')
            parts.emplace_back();
        else
            parts.back() += c;
    }
    return parts;
}

// Checks both numbers although only one is stored, so the low and the high reader accept the same
// texts. Parts after the second are ignored.
Fault ReadPartOfPair(const BXmlNode& node, size_t part, int32_t& field) {
    const std::string text = Util::BXmlString(node, "value", "");
    const std::vector<std::string> parts = SplitSetting(text);
    constexpr int32_t LOWEST = INT32_MIN;
    for (size_t i = 0; i < 2; ++i)
        if (i >= parts.size() || (Util::ParseInt(parts[i], 0) == 0 && Util::ParseInt(parts[i], LOWEST) == LOWEST))
            return fmt::format("two whole numbers \"low,high\" instead of \"{}\"", text);
    field = Util::ParseInt(parts[part], 0);
    return {};
}

}  // namespace

void ReadValue(const BXmlNode& node, Int& field, Int fallback) {
    field = Util::BXmlInt(node, "value", fallback);
}
void ReadValue(const BXmlNode& node, Long& field, Long fallback) {
    field = Util::BXmlLong(node, "value", fallback);
}
void ReadValue(const BXmlNode& node, Float& field, Float fallback) {
    field = Util::BXmlFloat(node, "value", fallback);
}
void ReadValue(const BXmlNode& node, Double& field, Double fallback) {
    field = Util::BXmlDouble(node, "value", fallback);
}
void ReadValue(const BXmlNode& node, Bool& field, Bool fallback) {
    field = Util::BXmlBool(node, "value", fallback);
}
void ReadValue(const BXmlNode& node, Text& field, const Text& fallback) {
    field = Util::BXmlString(node, "value", fallback);
}
void ReadValue(const BXmlNode& node, Tag& field, Tag fallback) {
    field = Util::BXmlTagEnum(node, "value", fallback);
}

// Parsing may return a number outside the known formats, so the result counts only if it has a
// name.
void ReadValue(const BXmlNode& node, BinaryDataFormat& field, BinaryDataFormat fallback) {
    field = RVGUtil::ParseEnumDefault(node.FindAttributeValue("value"), fallback);
    if (ToText(field).empty()) field = fallback;  // a number that is no format
}

// The fallback goes through float and is split into whole and fraction again, like a value that
// was read.
void ReadValue(const BXmlNode& node, Hundredths& field, Hundredths fallback) {
    field = Util::BXmlFloat(node, "value", fallback);
}

// NaN stands for a missing or malformed number, so one isfinite test covers these as well as
// infinities. "1.5,2" gives (1.5, 2, 0), and further parts are ignored.
Fault ReadPosition(const BXmlNode& node, Position& field) {
    const std::string text = Util::BXmlString(node, "value", "");
    const std::vector<std::string> parts = SplitSetting(text);
    const float missing = std::numeric_limits<float>::quiet_NaN();
    const float x = Util::ParseFloat(parts[0], missing);
    const float y = parts.size() > 1 ? Util::ParseFloat(parts[1], missing) : missing;
    if (!std::isfinite(x) || !std::isfinite(y)) return fmt::format("two numbers \"x,y\" instead of \"{}\"", text);
    field = {x, y, 0};
    return {};
}

Fault ReadLowOfPair(const BXmlNode& node, LowOfPair& field) {
    return ReadPartOfPair(node, 0, field);
}
Fault ReadHighOfPair(const BXmlNode& node, HighOfPair& field) {
    return ReadPartOfPair(node, 1, field);
}

// The first three positions have built-in days for parts that can't be parsed: "7,x,60" gives {7,
// 30, 60}. The list may be shorter or longer than three.
Fault ReadRatingPromptDays(const BXmlNode& node, RatingPromptDays& field) {
    constexpr int32_t BUILT_IN[] = {14, 30, 322};
    Ints days;
    for (const std::string& part : SplitSetting(Util::BXmlString(node, "value", ""))) {
        const size_t position = days.size();
        // From the fourth position on, the fallback is INT32_MIN, which the check below turns into
        // a fault.
        const int32_t fallback = position < std::size(BUILT_IN) ? BUILT_IN[position] : INT32_MIN;
        days.push_back(Util::ParseInt(part, fallback));
        if (days.back() == INT32_MIN) return fmt::format("a whole number of days instead of \"{}\"", part);
    }
    field = std::move(days);
    return {};
}

// The hook supplies the object, and no fault is reported whatever it returns.
// ReadBundleReplacement works the same way.
Fault ReadWarSeasonButton(const BXmlNode& node, WarSeasonButton& field) {
    field = SettingsHooks().ReadWarSeasonButton(node);
    return {};
}

Fault ReadBundleReplacement(const BXmlNode& node, BundleReplacement& field) {
    field = SettingsHooks().ReadBundleReplacement(node);
    return {};
}

}  // namespace game::setting
