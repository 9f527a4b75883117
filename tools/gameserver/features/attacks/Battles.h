/*
 * Handlers that answer calls about opponents, league rankings and raid maps.
 */
#pragma once

#include "Service.h"

namespace gameserver {

Reply FindOpponents(Call& call);
Reply GetLeagueRankings(Call& call);
Reply GetRaidMap(Call& call);
Reply SaveRaidMap(Call& call);

}  // namespace gameserver
