#pragma once

#include "Service.h"

namespace gameserver {

Reply ActivateSale(Call& call);

}  // namespace gameserver
