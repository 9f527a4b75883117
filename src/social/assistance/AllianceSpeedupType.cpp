/*
 * Turns job types into names and back through one table, so that both directions agree.
 */
#include "social/assistance/AllianceSpeedupType.h"

#include "core/io/RVGUtil.h"

namespace game {
namespace {

constexpr std::pair<std::string_view, AllianceSpeedupType> SPEEDUP_TYPE_NAMES[] = {
    {"UNKNOWN", AllianceSpeedupType::UNKNOWN},
    {"BUILDING", AllianceSpeedupType::BUILDING},
    {"LIBRARY", AllianceSpeedupType::LIBRARY},
    {"UNIVERSITY", AllianceSpeedupType::UNIVERSITY},
};

}  // namespace

std::span<const std::pair<std::string_view, AllianceSpeedupType>> NamesOf(AllianceSpeedupType) {
    return SPEEDUP_TYPE_NAMES;
}

// Empty for a value without a row, such as MAX_VALUE. UNKNOWN has a row of its own, so it gives a
// name.
std::string_view ToText(AllianceSpeedupType type) {
    for (const auto& [name, known] : SPEEDUP_TYPE_NAMES)
        if (known == type) return name;
    return {};
}

bool FromText(std::string_view name, AllianceSpeedupType& type) {
    return RVGUtil::FindEnumName(SPEEDUP_TYPE_NAMES, name, type);
}

}  // namespace game
