#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

namespace game {

// Numbers for the player's eyes: with thousands separators, as the culture of the player's language writes them.
struct NumericFormatter {
    template <std::integral T>
    static std::string ToDelimitedString(T value) {
        return FormatWhole(static_cast<int64_t>(value));
    }
    // Rounded half away from zero; single precision shows 7 digits, double precision 15.
    static std::string ToDelimitedString(float value, int32_t decimalPlaces = 0);
    static std::string ToDelimitedString(double value);
    // A text that is no whole number of 32 bits comes back unchanged, and is logged.
    static std::string ToDelimitedString(std::string_view text);
    static std::string ToDelimitedString(const char* text) { return ToDelimitedString(std::string_view(text)); }

    // "50%", in German "50 %" with a no-break space. Every percentage that players read is written here.
    static std::string ToPercentString(auto value) { return ToDelimitedString(value) + PercentSign(); }
    static const std::string& PercentSign();

  private:
    static std::string FormatWhole(int64_t value);
};

}  // namespace game
