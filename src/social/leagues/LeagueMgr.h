#pragma once

#include <cstdint>

namespace game {

class JsonValue;

// Leagues of players by trophies, and the home player's place in them. Their members get a boat with a reward now and
// then (LeagueBoatHelper).
struct LeagueMgr {
    static void FixedUpdate();                                // launches the boat when it is due
    static void Reset();                                      // forgets a pending request, whose answer won't come
    static bool GetLeagueChange() { return m_leagueChange; }  // news that the player hasn't seen
    static void ClearLeagueChange() { m_leagueChange = false; }

    static bool IsInLeague();
    static double RemainingBoatSpawnTime();  // despite its name: seconds since the last boat
    static double GetLeagueBoatSpawnTimeInSeconds();
    static double GetTimeToNextBoat() { return GetLeagueBoatSpawnTimeInSeconds() - RemainingBoatSpawnTime(); }
    static void JoinLeague(int32_t id, int32_t division, int32_t season, bool notifyChange);
    static void ResetLeague();
    static int32_t GetCurrentSeason() { return m_curSeason; }
    static void SetCurrentSeason(int32_t season) { m_curSeason = season; }
    static inline int64_t leagueResetTime = 0;  // end of the season, in milliseconds since 1970

  private:
    static void SpawnBoat();
    static void LaunchBoat(const JsonValue& rewards);

    static inline int32_t m_curSeason = 0;
    static inline double m_retryTimer = 0;
    static inline bool m_leagueChange = false, m_boatRequestInFlight = false;
};

}  // namespace game
