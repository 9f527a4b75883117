#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

// Leagues of players by trophies, and the home player's place in them.
struct LeagueMgr {
    PENDING("leagues: their boat, and the news of a change");
    static void FixedUpdate() {}
    static void Reset() {}
    static bool GetLeagueChange() { return false; }  // news that the player hasn't seen
    static void ClearLeagueChange() {}

    static bool IsInLeague();
    static double RemainingBoatSpawnTime();  // despite its name: seconds since the last boat
    static void JoinLeague(int32_t id, int32_t division, int32_t season, bool notifyChange);
    static void ResetLeague();
    static int32_t GetCurrentSeason() { return m_curSeason; }
    static void SetCurrentSeason(int32_t season) { m_curSeason = season; }
    static inline int64_t leagueResetTime = 0;  // end of the season, in milliseconds since 1970

  private:
    static inline int32_t m_curSeason = 0;
};

}  // namespace game
