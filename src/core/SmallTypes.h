#pragma once

#include <cstdint>
#include <functional>
#include <utility>

// Small values that many parts of the game pass around.
namespace game {

// Two 16-bit values that travel in one integer, the first in its high half.
struct UshortPair {
    uint16_t Data1 = 0;
    uint16_t Data2 = 0;

    constexpr UshortPair() = default;
    constexpr UshortPair(uint16_t data1, uint16_t data2) : Data1(data1), Data2(data2) {}
    constexpr explicit UshortPair(int32_t packed)
        : Data1(static_cast<uint16_t>(static_cast<uint32_t>(packed) >> 16)), Data2(static_cast<uint16_t>(packed)) {}
    constexpr int32_t ToInt() const { return static_cast<int32_t>(uint32_t{Data1} << 16 | Data2); }
    friend constexpr bool operator==(UshortPair, UshortPair) = default;
};

template <class T1, class T2>
struct Pair {
    T1 First{};
    T2 Second{};
};

template <class Resource>
struct Cost {
    Resource ResourceType{};
    int32_t Amount = 0;
};

// The payload of a change notification.
template <class T>
struct ChangedValue {
    T OldValue{};
    T NewValue{};

    bool HasChanged() const { return !(OldValue == NewValue); }
    bool TouchesValue(const T& value) const { return OldValue == value || NewValue == value; }
};

// Whether an action icon's action can be done now.
using CanDoDelegate = std::function<bool()>;

struct Constants {
    static constexpr float SECONDS_TO_MINUTES = 1.0f / 60;
    static constexpr float SECONDS_TO_HOURS = 1.0f / 3600;
    // Seven digits, not the nearest floats: stored results depend on them.
    static constexpr float SECONDS_TO_DAYS = 1.157407e-05f;
    static constexpr float SECONDS_TO_WEEKS = 1.65343e-06f;
    static constexpr float MINUTES_TO_HOURS = 1.0f / 60;
    static constexpr int32_t MINUTES_TO_SECONDS = 60;
    static constexpr int32_t HOURS_TO_SECONDS = 3600;
    static constexpr int32_t DAYS_TO_SECONDS = 86400;
    static constexpr int32_t WEEKS_TO_SECONDS = 604800;
    static constexpr int32_t TWO_WEEKS_TO_SECONDS = 2 * WEEKS_TO_SECONDS;
    static constexpr int32_t THREE_WEEKS_TO_SECONDS = 3 * WEEKS_TO_SECONDS;
    static constexpr int32_t FOUR_WEEKS_TO_SECONDS = 4 * WEEKS_TO_SECONDS;
    static constexpr int32_t HOURS_TO_MINUTES = 60;
    static constexpr int32_t WEEKS_TO_DAYS = 7;
};

}  // namespace game
