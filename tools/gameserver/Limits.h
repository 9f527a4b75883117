#pragma once

#include <cstddef>
#include <cstdint>

// How much the server reads and keeps. docs/server-protocol.md lists these for the authors of clients.
namespace gameserver::Limits {

inline constexpr size_t CONNECTIONS = 4000;
inline constexpr size_t REQUEST_BYTES = 8u << 20;   // on the wire, with the headers
inline constexpr size_t UNPACKED_BYTES = 8u << 20;  // of a body
inline constexpr size_t JSON_VALUES = 500'000;      // in a body, or in JSON that a body holds as text
inline constexpr int JSON_DEPTH = 48;
inline constexpr int BATCH_ACTIONS = 10'000;
inline constexpr int64_t KEPT_ANSWERS = 100;  // for each player

inline constexpr size_t CLIENT_LOG_REQUEST_BYTES = 128u << 10;  // the rest is cut off
inline constexpr uintmax_t CLIENT_LOG_FILE_BYTES = 10u << 20;   // then a new file begins, and one old one is kept
inline constexpr int LOG_LINES_A_MINUTE = 200;
inline constexpr size_t LOG_LINE_BYTES = 500;

}  // namespace gameserver::Limits
