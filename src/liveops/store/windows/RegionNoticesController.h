#pragma once

#include "engine/ui/Bound.h"

namespace game {

// The notices that the law of some countries wants beside a price: one panel for players in Japan, one for those in
// Korea. The template part `regionNotices` (data/ui/store/storeParts.ui) has both.
class RegionNoticesController : public engine::Controller {
  public:
    enum class Seller : uint8_t { Store, Sale, Pass, SpecialDeal };  // whose terms count

    engine::Bound<engine::SceneObject> jpPurchasingPanel{this, "jpPurchasingPanel"};
    engine::Bound<engine::SceneObject> jpCommercialTransaction{this, "jpCommercialTransaction"};
    engine::Bound<engine::SceneObject> jpSettlementFunds{this, "jpSettlementFunds"};
    engine::Bound<engine::Label> jpCommercialLabel{this, "jpCommercialLabel"};
    engine::Bound<engine::Label> jpSettlementLabel{this, "jpSettlementLabel"};
    engine::Bound<engine::SceneObject> krRefundPanel{this, "krRefundPanel"};
    engine::Bound<engine::SceneObject> krRefundButton{this, "krRefundButton"};
    engine::Bound<engine::Label> krRefundLabel{this, "krRefundLabel"}, krFinePrintLabel{this, "krFinePrintLabel"};

    void Show(Seller seller);  // elsewhere nothing shows
    void Hide();
};

}  // namespace game
