#include "Turns.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <utility>

#include "Limits.h"
#include "Log.h"
#include "Service.h"
#include "Storage.h"
#include "Wire.h"
#include "features/accounts/Accounts.h"
#include "features/accounts/Platform.h"
#include "features/alliances/AllianceChat.h"

namespace gameserver {
namespace {

// By the session. Returns -1 for a stranger.
int64_t FindPlayer(Database& database, const HttpRequest& request) {
    const std::string session = request.Parameter(request.path.starts_with(CHAT_PREFIX) ? "sessionId" : "token");
    return session.empty() ? -1 : PlayerOfSession(database, session);
}

// How much the server may read for an answer, beside what every player's game needs: replays, the players among whom
// opponents are searched, and cities that are larger than any real one, a visited one or the player's own.
size_t BytesToRead(Database& database, std::string_view path, int64_t player) {
    constexpr std::string_view CITIES = "/cities/", REPLAYS = "/replays/", SEARCH = "/matchmaking";
    if (path.find(REPLAYS) != path.npos || path.ends_with(SEARCH)) return Limits::CITY_BYTES;
    int64_t owner = player;
    if (const size_t at = path.find(CITIES); at != path.npos)
        std::from_chars(path.data() + at + CITIES.size(), path.data() + path.size(), owner);
    const int64_t stored = ReadStoredBytes(database, owner);
    return stored > Limits::CITY_BYTES ? static_cast<size_t>(stored) : 0;
}

// Players have turns of their own, also when they log in. Anybody can found any number of accounts, so all new ones
// take theirs together, as strangers do.
Turn TurnOf(Database& database, const HttpRequest& request) {
    constexpr int SHARED = Limits::LARGE_AT_ONCE + 1;  // at once, so that a small request never waits for large ones
    const std::string type = request.Header("content-type");
    // A packed body may claim to hold less than it does.
    const size_t bytes = std::max(UnpackedSize(type, request.body), request.body.size());
    const OpenRoute* open = FindOpenRoute(request.method, request.path);
    const JsonValue fields = open ? ReadFirstFields(type, request.body) : JsonValue();
    if (open && open->prepare) {
        // New names cost nothing either, so they wait until nobody comes with one that exists.
        const int64_t user = UserOfName(database, fields["name"].ToText());
        return {.group = "slow work",
                .client = std::to_string(user),
                .mostWaiting = Limits::WAITING_SLOW_WORK,
                .seconds = Limits::SLOW_WORK_SECONDS,
                .isUrgent = user != -1};
    }
    const int64_t player = open ? PlayerOfDevice(database, fields) : FindPlayer(database, request);
    const size_t read = player == -1 ? 0 : BytesToRead(database, request.path, player);
    Turn turn{.group = std::to_string(player), .seconds = static_cast<double>(bytes + read) * Limits::SECONDS_A_BYTE};
    if (player == -1) {
        turn.group = "strangers";
        turn.client = bytes == 0 ? "no body" : bytes <= Limits::SMALL_BYTES ? "small" : "large";
        turn.atOnce = SHARED;
        return turn;
    }
    // A login may bring many saves, and lets others have their turns in between.
    turn.isUrgent = open && read == 0 && bytes <= Limits::REQUEST_BYTES;
    if (IsNewcomer(database, player)) {
        turn.client = std::exchange(turn.group, "newcomers");
        turn.atOnce = SHARED;
    }
    return turn;
}

}  // namespace

size_t MostBytes(Database& database, const HttpRequest& head) {
    if (const OpenRoute* open = FindOpenRoute(head.method, head.path)) return open->bodyBytes;
    if (head.path == LOG_PATH) return Limits::LONG_STRANGER_BYTES;
    if (head.bodySize <= Limits::STRANGER_BYTES) return Limits::STRANGER_BYTES;
    try {
        return FindPlayer(database, head) == -1 ? Limits::STRANGER_BYTES : Limits::REQUEST_BYTES;
    } catch (const DatabaseError& error) {
        Log(fmt::format("{}: {}", head.path, error.what()));
        return Limits::STRANGER_BYTES;
    }
}

Turn AssignTurn(Database& database, const HttpRequest& request) {
    try {
        return TurnOf(database, request);
    } catch (const DatabaseError& error) {
        Log(fmt::format("{}: {}", request.path, error.what()));
        return {.group = "strangers"};
    }
}

}  // namespace gameserver
