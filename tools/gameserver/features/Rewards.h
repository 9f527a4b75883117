#pragma once

#include "Service.h"

namespace gameserver {

Reply RollLootTable(Call& call);
Reply GetMysteryBoxes(Call& call);
Reply GetAgeUpDrop(Call& call);
Reply GetUnclaimedDrops(Call& call);
Reply GetSupplyDrops(Call& call);
Reply ActivateSale(Call& call);
Reply BuyVipOffer(Call& call);
Reply RetrainForVip(Call& call);

}  // namespace gameserver
