#pragma once

#include <cstdint>

// What the war service answers, as "status" in its data. The envelope's own status stays OK.
namespace game::WarStatus {

inline constexpr int32_t NO_ANSWER = -1;  // set by the client, never by the server
inline constexpr int32_t DONE = 0;
inline constexpr int32_t NO_WAR = 41;
inline constexpr int32_t DECLINED = 42;  // the rules say no
inline constexpr int32_t MAINTENANCE = 48;
inline constexpr int32_t OTHER_VERSION = 50;  // the target's game differs
inline constexpr int32_t OPTED_OUT = 51;      // somebody who was chosen doesn't take part in wars
inline constexpr int32_t DONOR_VERSION = 53;  // the donor's game differs
inline constexpr int32_t UNDER_ATTACK = 57;
inline constexpr int32_t NO_WAR_LAYOUT = 60;  // the stronghold stands outside the war's layout

}  // namespace game::WarStatus
