#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <utility>

namespace game {

// The sorts of jobs that allies can shorten. Each has a law, an item and a cooldown of its own.
enum class AllianceSpeedupType : int32_t { UNKNOWN = -1, BUILDING, LIBRARY, UNIVERSITY, MAX_VALUE };

constexpr bool IsSpeedupType(AllianceSpeedupType type) {
    return type > AllianceSpeedupType::UNKNOWN && type < AllianceSpeedupType::MAX_VALUE;
}

std::span<const std::pair<std::string_view, AllianceSpeedupType>> NamesOf(AllianceSpeedupType);
std::string_view ToText(AllianceSpeedupType type);
bool FromText(std::string_view name, AllianceSpeedupType& type);

}  // namespace game
