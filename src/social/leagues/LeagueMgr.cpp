#include "social/leagues/LeagueMgr.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"

namespace game {

double LeagueMgr::RemainingBoatSpawnTime() {
    return Main::pm() ? Main::getTime() - Main::pm()->GetLeagueBoatLastSpawnTime() : 0;
}

bool LeagueMgr::IsInLeague() {
    return Main::pm() && Main::pm()->GetLeague().id >= 0;
}

void LeagueMgr::JoinLeague(int32_t id, int32_t division, int32_t season, bool) {
    PlayerModel* pm = Main::pm();
    if (!pm) return;
    if (pm->GetLifetimeQuestStat(TagEnum::league_level) < id + 1)
        QuestMgr::SetLifetimeStat(TagEnum::league_level, id + 1);
    pm->SetLeagueId(id);
    pm->SetLeagueDivision(division);
    pm->SetLeagueSeason(season);
    m_curSeason = season;
}

void LeagueMgr::ResetLeague() {
    if (!Main::pm()) return;
    Main::pm()->GetLeague().Reset();
    Main::SavePlayerModel();
}

}  // namespace game
