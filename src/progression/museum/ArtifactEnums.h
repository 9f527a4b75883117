#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace game {

// Also the kinds of exhibitions: one of ALL or WONDER_HERMITAGE takes artifacts of every category. Saves and packed
// artifacts hold the numbers.
enum class ArtifactCategory : int32_t {
    WEAPON,
    ARMOR,
    JEWELRY,
    PAINTING,
    LEGENDARY,
    POTTERY,
    STATUE,
    TOOL,
    BOOK,
    INSTRUMENT,
    EQUIPMENT,
    ALL,
    WONDER_HERMITAGE,
    ALL_MULTI,  // the craft of several at once
    FRAGMENT,
    MAX_VALUE  // none
};
// How many of the five modifiers are unlocked.
enum class ArtifactQuality : int32_t {
    TATTERED,
    STANDARD,
    REMARKABLE,
    EXCEPTIONAL,
    IMMACULATE,
    PRISTINE,
    ALL,
    MAX_VALUE
};
enum class ArtifactRegion : int32_t { MEDITERRANEAN, ASIA, AMERICAS, EUROPEAN, AFRICAN, ALL };
enum class MuseumWing : int32_t { ALL, PEACE, WAR };

bool FromText(std::string_view name, ArtifactCategory& category);
bool FromText(std::string_view name, ArtifactQuality& quality);
bool FromText(std::string_view name, ArtifactRegion& region);
bool FromText(std::string_view name, MuseumWing& wing);
std::string_view ToName(ArtifactCategory category);

constexpr bool IsRealCategory(ArtifactCategory category) {  // that an artifact can have
    return category >= ArtifactCategory::WEAPON && category < ArtifactCategory::ALL;
}

}  // namespace game
