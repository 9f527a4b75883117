#pragma once

#include "Service.h"

namespace gameserver {

Reply DoMuseumCommand(Call& call);

}  // namespace gameserver
