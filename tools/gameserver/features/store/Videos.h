#pragma once

#include "Service.h"

namespace gameserver {

// Uses up a video that was watched for a trade with the merchant. Returns false if there is none.
bool TakeMerchantVideo(Call& call);

}  // namespace gameserver
