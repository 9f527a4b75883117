#pragma once

#include "Service.h"

namespace gameserver {

Reply ActivateSale(Call& call);
Reply BuyVipOffer(Call& call);
Reply RetrainForVip(Call& call);

}  // namespace gameserver
