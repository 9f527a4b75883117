/*
 * Defines the alliance ranks and converts them to and from names and numbers. The conversions from
 * outside values return nullopt for what they don't know, so callers choose their own fallback.
 */
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace game {

// Compared by value: a higher rank may do all that a lower one may.
enum class AllianceRank : int32_t { ALLY, COUNCIL, COLEADER, LEADER };

// Indexed by the enum's value, so both lists must change together.
inline constexpr std::array<std::string_view, 4> ALLIANCE_RANK_NAMES = {"ALLY", "COUNCIL", "COLEADER", "LEADER"};

constexpr std::string_view ToText(AllianceRank rank) {
    return ALLIANCE_RANK_NAMES[static_cast<size_t>(rank)];
}

constexpr std::optional<AllianceRank> ParseAllianceRank(std::string_view name) {
    for (size_t i = 0; i < ALLIANCE_RANK_NAMES.size(); ++i)
        if (ALLIANCE_RANK_NAMES[i] == name) return AllianceRank{static_cast<int32_t>(i)};
    return std::nullopt;
}

constexpr std::optional<AllianceRank> ToAllianceRank(int32_t value) {
    // 0 to 3 are ranks; -1 and 4 give nullopt.
    const bool isRank = value >= 0 && value <= static_cast<int32_t>(AllianceRank::LEADER);
    return isRank ? std::optional(AllianceRank{value}) : std::nullopt;
}

std::string GetDisplayName(AllianceRank rank);

}  // namespace game
