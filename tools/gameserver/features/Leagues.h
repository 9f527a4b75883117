#pragma once

#include "Service.h"

// Leagues and their seasons, leaderboards, and the boat that brings league members a reward; docs/protocol/leagues.md.
namespace gameserver {

struct LeagueStanding {
    int32_t league = -1, division = -1;  // -1: in none
};
LeagueStanding LeagueOf(int64_t rating);
// A player's name as others read it. Replaces the league's symbol that the client puts before it by the server's own.
std::string NameWithLeague(Database& database, int64_t player, std::string_view sent);

// The season goes on for those in no league too.
void AddLeague(const Call& call, JsonValue& data, int64_t rating);

}  // namespace gameserver
