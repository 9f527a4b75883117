#pragma once

#include <string>

#include "Service.h"

// A war as clients read it.
namespace gameserver {

std::string WarStateOf(Call& call, int64_t alliance);
JsonValue DescribeWar(Call& call, int64_t alliance);  // large ones are packed into a text

}  // namespace gameserver
