/*
 * Request handlers for leaving an alliance, war preferences and donated troops.
 */
#pragma once

#include "Service.h"

namespace gameserver {

Reply LeaveAlliance(Call& call);
Reply SetWarPreference(Call& call);
Reply DonateTroops(Call& call);

}  // namespace gameserver
