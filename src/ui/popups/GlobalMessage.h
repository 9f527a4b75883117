#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace game {

// Short lines over the game that fade by themselves. A line that comes while others show joins them, up to five.
struct GlobalMessage {
    static constexpr size_t MAX_MESSAGES = 5;

    static void Add(std::string_view message, bool allowDuplicates = false);
    static void AgeUp(int32_t age);  // the name of the age that the city has reached; lines wait until it is gone
    static void Play();
    static void ClearAll();
    static void ClearAging();
    static void Reset();  // as before the first use: its windows are gone
};

}  // namespace game
