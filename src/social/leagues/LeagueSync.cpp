/*
 * Applies the league part of a sync reply to the player's model. The LEAGUE reader passes it to
 * ApplyLeague, which hands a changed place to LeagueMgr.
 */
#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "core/io/JsonValue.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/LeagueEvents.h"
#include "social/leagues/LeagueMgr.h"

namespace game {
namespace {

void ApplyLeague(PlayerModel& pm, const JsonValue& data) {
    if (!Main::IsAtPeacefulHome() || !pm.HasBeenLoaded() || GlobalVars::LeagueDebug) return;
    if (data["leagueSeasonEnd"].IsNumber())
        LeagueMgr::leagueResetTime = engine::RoundTowardZero<int64_t>(data["leagueSeasonEnd"].ToDouble());
    // The three stay -1 unless all keys are present, so a reply with only some of them counts as
    // no league and leaves the current season alone.
    int32_t id = -1, division = -1, season = -1;
    if (data.Has("leagueId") && data.Has("leagueDivision") && data.Has("leagueSeason")) {
        id = data["leagueId"].ToInt(-1);
        division = data["leagueDivision"].ToInt(-1);
        season = data["leagueSeason"].ToInt(-1);
        LeagueMgr::SetCurrentSeason(season);
    }
    const LeagueObj& league = pm.GetLeague();
    // The season counts only with a league. Without one, id and division of -1 on both sides mean
    // no change.
    if (id != league.id || division != league.division || (id >= 0 && season != league.season)) {
        if (id < 0)
            LeagueMgr::ResetLeague();
        else
            LeagueMgr::JoinLeague(id, division, season, false);
    }
    Analytics::GetEvent<LeagueEvent>().Update();
}

SYNC_READER(LEAGUE, [](const SyncReply& reply) { ApplyLeague(reply.pm, reply.data); });

}  // namespace
}  // namespace game
