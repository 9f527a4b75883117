#pragma once

#include "Service.h"

namespace gameserver {

// A trade with the merchant that costs a video takes one that was watched for it. False: there is none.
bool TakeMerchantVideo(Call& call);

}  // namespace gameserver
