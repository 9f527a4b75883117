#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "core/DateTime.h"
#include "core/io/RVGUtil.h"
#include "engine/Math.h"

// How the configuration's values are read from the attributes of a node, and the same from a text. A missing, empty or
// malformed value gives the default. Numbers are written with a point, whatever the player's culture.
namespace game::Util {

uint8_t ParseByte(std::string_view value, uint8_t defaultValue);
uint16_t ParseUshort(std::string_view value, uint16_t defaultValue);
int32_t ParseInt(std::string_view value, int32_t defaultValue);
int64_t ParseLong(std::string_view value, int64_t defaultValue);
float ParseFloat(std::string_view value, float defaultValue);  // "1,000.5" too
double ParseDouble(std::string_view value, double defaultValue);
bool ParseBool(std::string_view value, bool defaultValue);  // 1, 0, true or false
// The tag of exactly this name; NULL_TAG, logged, for a name that no tag has.
TagEnum ParseTagEnumNoEdit(std::string_view value);
// The same without every "MAX_" in the name.
TagEnum ParseTagEnum(std::string_view value, TagEnum defaultTag);
// month/day/year hours:minutes[:seconds]; MIN_DATE_TIME for anything else.
DateTime ParseDateTime(std::string_view value);

std::string BXmlString(const BXmlNode& node, std::string_view attr, std::string_view defaultValue);
uint8_t BXmlByte(const BXmlNode& node, std::string_view attr, uint8_t defaultValue);
uint16_t BXmlUshort(const BXmlNode& node, std::string_view attr, uint16_t defaultValue);
int32_t BXmlInt(const BXmlNode& node, std::string_view attr, int32_t defaultValue);
int64_t BXmlLong(const BXmlNode& node, std::string_view attr, int64_t defaultValue);
float BXmlFloat(const BXmlNode& node, std::string_view attr, float defaultValue);
double BXmlDouble(const BXmlNode& node, std::string_view attr, double defaultValue);
bool BXmlBool(const BXmlNode& node, std::string_view attr, bool defaultValue);
engine::Vector3 BXmlVector3(const BXmlNode& node, std::string_view attrX, std::string_view attrY,
                            std::string_view attrZ, float defaultX, float defaultY, float defaultZ);
engine::Quaternion BXmlQuaternion(const BXmlNode& node, std::string_view attrW, std::string_view attrX,
                                  std::string_view attrY, std::string_view attrZ, float defaultW, float defaultX,
                                  float defaultY, float defaultZ);
TagEnum BXmlTagEnumNoEdit(const BXmlNode& node, std::string_view attr);
TagEnum BXmlTagEnum(const BXmlNode& node, std::string_view attr, TagEnum defaultTag);
// By name, letter case ignored, or number; E takes part by an overload of FromText.
template <class E>
E BXmlEnum(const BXmlNode& node, std::string_view attr, E defaultValue) {
    return RVGUtil::ParseEnumDefault(node.FindAttributeValue(attr), defaultValue);
}
DateTime BXmlDateTime(const BXmlNode& node, std::string_view attr);
// The "value" of each child "element".
std::vector<TagEnum> BXml2StatList(const BXmlNode& xml);
// The number of a localized text; with shouldHandoff its English text goes to the localization, which may renumber it.
LocID BXmlLocID(const BXmlNode& node, std::string_view textAttr, std::string_view locIDAttr, bool shouldHandoff);
// Receives the texts that BXmlLocID hands off. The localization, which lies above this library, installs it.
inline void (*HandoffConfigText)(std::string_view text, LocID& id) = nullptr;

}  // namespace game::Util
