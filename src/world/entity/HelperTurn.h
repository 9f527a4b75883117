#pragma once

#include <cstddef>
#include <cstdint>

namespace game::HelperOrder {

// When an entity calls its helpers. HelperOrder.h has the list for each turn.
enum class Turn : uint8_t {
    INIT,
    INIT_LATE,
    RESET,
    PRE_ADDED,
    ADDED,
    POST_ADDED,
    REMOVED_FIRST,
    REMOVED,
    WAKEUP,
    SOFT_RESET,
    TICK,
    FRAME,
    COUNT
};
inline constexpr size_t TURN_COUNT = static_cast<size_t>(Turn::COUNT);

}  // namespace game::HelperOrder
