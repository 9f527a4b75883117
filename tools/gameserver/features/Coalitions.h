#pragma once

#include "Service.h"

namespace gameserver {

// The player's coalitions as the client reads them: JSON text.
std::string DescribeCoalitions(Call& call, int64_t player);

}  // namespace gameserver
