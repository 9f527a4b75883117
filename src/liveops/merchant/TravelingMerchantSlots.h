#pragma once

#include "engine/Pending.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Image.h"

namespace game {

enum class TagEnum : uint16_t;

// One of the merchant's offers.
struct TravelingMerchantSlotController {
    PENDING("merchant: his offers");
    static void OnSoftReset() {}  // forgets what all slots share
};

// A resource that an offer or a question is about.
class TravelingMerchantResourceSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Image> icon{this, "icon"};

    void SetupWithResource(TagEnum resource, bool flipTooltip);
};

}  // namespace game
