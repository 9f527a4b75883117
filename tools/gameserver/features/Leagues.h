#pragma once

#include "Service.h"

// Leagues and their seasons, leaderboards, and the boat that brings league members a reward; docs/protocol/leagues.md.
namespace gameserver {

struct LeagueStanding {
    int32_t league = -1, division = -1;  // -1: in none
};
LeagueStanding LeagueOf(int64_t rating);

// The season goes on for those in no league too.
void AddLeague(const Call& call, JsonValue& data, int64_t rating);

}  // namespace gameserver
