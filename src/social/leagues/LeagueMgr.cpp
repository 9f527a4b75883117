/*
 * Keeps the player's league membership and decides when a league boat comes. FixedUpdate checks
 * the conditions, SpawnBoat asks the server for rewards, and LaunchBoat creates the boat from the
 * answer. The request flag and the retry time are shared between these steps, so that one request
 * runs at a time and a fruitless one is followed by a pause. From then on the boat's own helper
 * takes over, and its confirmed claim starts the next wait.
 */
#include "social/leagues/LeagueMgr.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/MainBattle.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/io/JsonValue.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "server/requests/ServerLeagues.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/LeagueEvents.h"
#include "ui/manager/WinMgrModes.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

// While a layout is edited, the boat couldn't be saved, and its introduction would begin over the editor.
bool CanBoatCome() {
    return Main::IsAtPeacefulHome() && !GlobalVars::inMapEditorMode;
}

}  // namespace

void LeagueMgr::Reset() {
    m_retryTimer = 0;
    m_boatRequestInFlight = false;
}

double LeagueMgr::RemainingBoatSpawnTime() {
    // Counts upwards: 500 seconds after the stored spawn time the result is 500. Without a player
    // it is 0.
    return Main::pm() ? Main::getTime() - Main::pm()->GetLeagueBoatLastSpawnTime() : 0;
}

double LeagueMgr::GetLeagueBoatSpawnTimeInSeconds() {
    constexpr int32_t HOUR = 3600;
    const int32_t hours = Main::pm() ? Main::pm()->GetTotalStat(TagEnum::TECH_LEAGUE_BOAT_TIME_BONUS_HOURS) : 0;
    // Each bonus hour takes off 3600 seconds, so a bonus of 2 shortens the wait by 7200. The cast
    // comes before the multiplication, which therefore can't overflow an int32_t.
    return GlobalVars::LeagueBoatSpawnTime - static_cast<double>(HOUR) * hours;
}

bool LeagueMgr::IsInLeague() {
    return Main::pm() && Main::pm()->GetLeague().id >= 0;
}

void LeagueMgr::JoinLeague(int32_t id, int32_t division, int32_t season, bool notifyChange) {
    PlayerModel* pm = Main::pm();
    if (!pm) return;
    // The server may send any id, and id + 1 must not overflow.
    if (pm->GetLifetimeQuestStat(TagEnum::league_level) <= id && id < INT32_MAX)
        QuestMgr::SetLifetimeStat(TagEnum::league_level, id + 1);
    pm->SetLeagueId(id);
    pm->SetLeagueDivision(division);
    pm->SetLeagueSeason(season);
    m_leagueChange = notifyChange;
    m_curSeason = season;
    Analytics::GetEvent<LeagueEvent>().Update();
}

void LeagueMgr::ResetLeague() {
    if (!Main::pm()) return;
    Main::pm()->GetLeague().Reset();
    // Saved after the reset, so that the player model is stored without the league.
    Main::SavePlayerModel();
    m_leagueChange = false;
    Analytics::GetEvent<LeagueEvent>().Update();
}

// --- the boat

void LeagueMgr::FixedUpdate() {
    const PlayerModel* pm = Main::pm();
    if (!GlobalVars::LEAGUES_ENABLED || !pm || pm->GetAge() < BattleMatchmaker::FIRST_AGE || m_boatRequestInFlight ||
        !IsInLeague())
        return;
    // Until the world is populated, the search below could miss a boat that is still being loaded,
    // and a second one would be requested.
    if (!CanBoatCome() || Main::IsWatchingSinglePlayerReplay() || !GlobalVars::isWorldFinishedPopulating) return;
    if (TagQuery::First(TagEnum::leagueBoat) || TagQuery::First(TagEnum::expeditionBoat)) return;
    if (GetTimeToNextBoat() < 0 && m_retryTimer < Main::getTime()) SpawnBoat();
}

void LeagueMgr::SpawnBoat() {
    constexpr double RETRY_SECONDS = 3;
    constexpr TagEnum BONUS = TagEnum::TECH_LEAGUE_TRADEGOOD_CROWN_REWARDS_BONUS;
    m_boatRequestInFlight = true;
    const JsonValue bonuses = JsonValue::MakeMap(
        {{ToText(BONUS), Main::pm()->GetTotalStat(BONUS)}, {"HAS_EMBASSY", Util::HasActiveEmbassy()}});
    ServerHVMREST::GetLeagueBonusRewards(bonuses, [](const JsonValue& rewards) {
        // Cleared before anything else, whatever the answer, or no boat could be requested again
        // until Reset.
        m_boatRequestInFlight = false;
        // Tested again because the player may have left home, opened the editor or lost the league
        // while the request was on its way.
        const bool isWelcome = CanBoatCome() && IsInLeague() && !TagQuery::First(TagEnum::leagueBoat);
        if (rewards.Count() > 0 && isWelcome) return LaunchBoat(rewards);
        // An empty or unwelcome answer leaves the boat overdue, so without this pause the next
        // FixedUpdate could ask again at once.
        m_retryTimer = Main::getTime() + RETRY_SECONDS;
    });
}

void LeagueMgr::LaunchBoat(const JsonValue& rewards) {
    EntityController* boat = EntityFactory::CreateEntityByConfig(TagEnum::leagueBoat, *Main::pm());
    if (!boat) return;
    Main::AddToSimulation(boat);
    boat->ForcePosition(GlobalVars::LeagueBoatStartingLoc);
    // The rewards and the position are set before InsertEntity, so the boat is complete when it is
    // handed over.
    boat->GenerateLeagueRewards(rewards);
    boat->isobody->MarkPositionSafeForPersistence();
    Main::InsertEntity(*boat);
    if (Main::pm()->GetLifetimeQuestStat(TagEnum::did_league_boat_ftue) == 1 || RailsMgr::IsEnabled()) return;
    // Returns without setting the stat, so the introduction can still run with a later boat.
    if (WinMgr::IsWorldWarActive()) return;
    RailsMgr::Go("league_boat_ftue");
    QuestMgr::SetLifetimeStat(TagEnum::did_league_boat_ftue, 1);
}

}  // namespace game
