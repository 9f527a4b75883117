#pragma once

#include <cstdint>

namespace game {

// How far the game server is behind the player, and what follows from it.
struct ServerLag {
    double timeBehind = 0;  // seconds that the oldest waiting request has waited
    int32_t queueSize = 0;
    double medianLatency = 0;  // milliseconds
    double syncDelta = 0;      // seconds that the device's clock has moved against the server's

    bool IsNoticeable() const;
    bool IsError(bool isInBattle) const;
    // Seconds until the next saves are sent: never more often than the last request took.
    static double FlushInterval(double lastResponseMilliseconds);
};

}  // namespace game
