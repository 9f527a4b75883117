#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/offers/windows/SaleSurfaceBannerController.h"
#include "liveops/store/windows/RegionNoticesController.h"

namespace game {

struct StorePurchase;

// The button that buys the event's pass, with its price and the notices that some countries want beside it.
class EventPassPurchaseController : public engine::Controller {
  public:
    void Awake() override;
    void OnEnable() override;
    void Update(float seconds) override;

    void UpdateUI();
    static bool InitiatePurchase();  // false: it can't begin, and the player knows why
    // Also for a purchase that a restart has interrupted.
    static void OnPurchaseSuccess(const StorePurchase& bought);

  private:
    void LoadPrice();

    engine::Bound<engine::Button> m_buyButton{this, "passBuyButton"};
    engine::Bound<engine::Label> m_buyButtonLabel{this, "passBuyLabel"};
    engine::Bound<SaleSurfaceBannerController> m_chargeUp{this, "chargeUpLabel"};
    engine::Bound<RegionNoticesController> m_notices{this, "regionNotices"};
    bool m_hasPrice = false, m_isPurchased = false;
};

}  // namespace game
