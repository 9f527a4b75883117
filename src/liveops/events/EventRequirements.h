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

// By their names. None, logged, when this version doesn't know one: nobody may have what it asks for.
std::optional<std::set<EventRequirement>> ReadEventRequirements(const JsonValue& names);
std::set<EventRequirement> ReadEventRequirements(const BXmlNode& parent);

}  // namespace game
