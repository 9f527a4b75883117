#pragma once

#include <optional>
#include <set>
#include <string_view>

#include "core/EventRequirement.h"

namespace game {

struct BXmlNode;
class JsonValue;

std::string_view ToText(EventRequirement requirement);
bool FromText(std::string_view name, EventRequirement& requirement);

// Parses requirements by name. Returns none, and logs it, if this version doesn't know one of them, so that no player
// gets something whose requirement can't be checked.
std::optional<std::set<EventRequirement>> ReadEventRequirements(const JsonValue& names);
std::set<EventRequirement> ReadEventRequirements(const BXmlNode& parent);

}  // namespace game
