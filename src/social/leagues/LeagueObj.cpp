/*
 * Turns a player's league place into a save map and back, and picks the name of its sprite.
 */
#include "social/leagues/LeagueObj.h"

#include "core/io/JsonValue.h"
#include "social/leagues/LeagueMgr.h"

namespace game {

JsonValue LeagueObj::GetSaveObject() const {
    return JsonValue::MakeMap({{"id", id}, {"division", division}, {"season", season}});
}

bool LeagueObj::LoadObject(const JsonValue& save) {
    if (!save.IsMap()) return false;
    // Takes "leaderboardId" when the record has no "id". Each ToInt gets the present value as its
    // fallback.
    id = save[save.Has("id") ? "id" : "leaderboardId"].ToInt(id);
    division = save["division"].ToInt(division);
    season = save["season"].ToInt(season);
    league = save["league"].ToInt(league);
    return true;
}

std::string LeagueObj::GetLeagueSprite(int32_t id, int32_t division, int32_t season) {
    // A negative id or another season gets the empty sprite.
    if (id < 0 || season != LeagueMgr::GetCurrentSeason()) return "League_Empty";
    return "League_" + std::to_string(id) + "_" + std::to_string(division);
}

}  // namespace game
