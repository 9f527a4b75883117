#pragma once

#include <cstddef>
#include <cstdint>

// How much the server reads, keeps and answers. docs/server-protocol.md lists these for the authors of clients.
namespace gameserver::Limits {

// --- connections
inline constexpr size_t CONNECTIONS = 4000;
inline constexpr size_t HELD_BYTES = 48u << 20;  // of requests and answers on their way, of all connections
inline constexpr size_t LEAST_BYTES_A_SECOND = 16u << 10;
inline constexpr size_t HEAD_BYTES = 16u << 10;          // of a request
inline constexpr size_t PARAMETERS = 50, HEADERS = 100;  // of a request
// Of a body, also unpacked. A full city of the last age, saved whole after a day, has 600 records with 13,000 values,
// in 250 KB. A game makes some 30 saves before it stops without a connection, or 150 if the player taps all the time;
// they have 5 KB each, which the next login brings.
inline constexpr size_t REQUEST_BYTES = 1u << 20;
inline constexpr size_t LOGIN_BYTES = 4u << 20;
inline constexpr size_t STRANGER_BYTES = 16u << 10;      // the same, without a session
inline constexpr size_t LONG_STRANGER_BYTES = 1u << 20;  // of log lines and analytics
inline constexpr size_t MESSAGE_BYTES = 256u << 10;      // of a web socket

// --- turns
inline constexpr double FREE_SECONDS = 0.2;  // of processor time in a minute: more than a game needs, with its login
inline constexpr double SECONDS_A_BYTE = 2e-7, SLOW_WORK_SECONDS = 0.05, SMALL_REQUEST_SECONDS = 0.005;
inline constexpr double MOST_SMALL_SECONDS = 0.03;  // what a request takes that was counted as small
inline constexpr size_t SMALL_BYTES = 8u << 10;     // of a stranger's body; a login without unsent saves has 1 KB
inline constexpr int LARGE_AT_ONCE = 2;             // so that a small request finds a handler
inline constexpr int64_t CITY_BYTES = 384 << 10;    // of all that a player has stored; a full city takes half of it

// --- bodies
inline constexpr size_t BODY_VALUES = 60'000;   // with those in JSON that the body holds as text
inline constexpr size_t JSON_VALUES = 250'000;  // the same in a login, and in what is stored
inline constexpr int JSON_DEPTH = 48;
inline constexpr size_t WAITING_SLOW_WORK = 20;  // logins with a password, which are slow on purpose
inline constexpr int BATCH_ACTIONS = 2'000;
// Of processor time. The largest save of a real city takes 0.02, on a slow machine far more.
inline constexpr double BATCH_SECONDS = 0.2;
inline constexpr double TURN_SECONDS = 0.03;  // the same, of the saves that a login brings, before others have a turn
inline constexpr int LOGIN_TURNS = 300;

// --- what is kept and answered
inline constexpr int64_t STORED_BYTES = 2 << 20;  // by a player; a full city of the last age takes a tenth
inline constexpr size_t ANSWER_BYTES = 8u << 20;  // unpacked
inline constexpr size_t MODEL_BYTES = 64u
                                      << 10;  // of a "model" record, which others' searches read; a real one has 4 KB
inline constexpr size_t PUBLIC_RECORD_BYTES = 4u << 10;  // of the others that they read
inline constexpr int64_t KEPT_ANSWERS = 100;             // for each player
inline constexpr int64_t KEPT_ANSWER_BYTES = 1 << 20;
inline constexpr size_t NAME_LENGTH = 64;  // in UTF-16 units

inline constexpr size_t CLIENT_LOG_REQUEST_BYTES = 128u << 10;  // the rest is cut off
inline constexpr uintmax_t CLIENT_LOG_FILE_BYTES = 10u << 20;   // then a new file begins, and one old one is kept
inline constexpr int LOG_LINES_A_MINUTE = 200;
inline constexpr size_t LOG_LINE_BYTES = 500;

}  // namespace gameserver::Limits
