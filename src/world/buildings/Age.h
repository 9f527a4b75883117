#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace game {

enum class AgeEnum : int32_t {
    NONE,
    ANCIENT,
    STONE,
    BRONZE,
    IRON,
    CLASSICAL,
    MEDIEVAL,
    GUNPOWDER,
    ENLIGHTENMENT,
    INDUSTRIAL,
    GLOBAL,
    ATOMIC,
    COLDWAR,
    SPACE,
    DIGITAL,
    INFORMATION,
    DRONE,
    MAX_VALUE
};

bool FromText(std::string_view name, AgeEnum& age);

// The ages that a city advances through, from 1 to 16.
struct Age {
    static constexpr int AGE_Ancient = 1;
    static constexpr int AGE_Stone = 2;
    static constexpr int AGE_Bronze = 3;
    static constexpr int AGE_Iron = 4;
    static constexpr int AGE_Classical = 5;
    static constexpr int AGE_Medieval = 6;
    static constexpr int AGE_Gunpowder = 7;
    static constexpr int AGE_Enlightenment = 8;
    static constexpr int AGE_Industrial = 9;
    static constexpr int AGE_Global = 10;
    static constexpr int AGE_Atomic = 11;
    static constexpr int AGE_ColdWar = 12;
    static constexpr int AGE_Space = 13;
    static constexpr int AGE_Digital = 14;
    static constexpr int AGE_Information = 15;
    static constexpr int HIGHEST_AVAILABLE_AGE = 16;

    static const std::string& GetAgeName(int age);  // in the player's language
    static const std::string& GetShortAgeName(int age);
    // The name as it stands inside tag names, "coldwar"; none outside 1 to 16.
    static std::optional<std::string> GetTagComponentAgeName(int age);
};

}  // namespace game
