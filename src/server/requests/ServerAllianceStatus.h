#pragma once

#include <cstdint>

#include "server/ServerTypes.h"

// What the server answers to members of alliances, and to players who want to join one. NOT_IN_ALLIANCE is also the
// answer to somebody who wants to join one alliance and is in another.
namespace game::ServerStatus {

inline constexpr int32_t ALLIANCE_FULL = 1003;
inline constexpr int32_t RANK_TOO_LOW = 1007;
inline constexpr int32_t ALREADY_ASKED_TO_JOIN = 1008;
inline constexpr int32_t ALLIANCE_CLOSED = 1009;
inline constexpr int32_t TOO_FEW_MEDALS = 1010;
inline constexpr int32_t UNKNOWN_ALLIANCE = 1011;

}  // namespace game::ServerStatus
