#pragma once

#include <string>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/store/VipData.h"

namespace game {

// One of the VIP store's offers.
class VipOfferController : public engine::Controller {
  public:
    engine::Bound<engine::Label> nameLabel{this, "nameLabel"}, amountLabel{this, "amountLabel"};
    engine::Bound<engine::Label> limitLabel{this, "limitLabel"}, priceLabel{this, "priceLabel"};
    engine::Bound<engine::Image> picture{this, "picture"};
    engine::Bound<engine::SceneObject> buyButton{this, "buyButton"}, infoButton{this, "infoButton"};
    engine::Bound<engine::SceneObject> soldOut{this, "soldOut"};

    void Fill(const VipData::Offer& offer);
};

// The store for VIPs: offers for the player's age, each so many times until all begin anew.
class VipStoreController : public engine::Controller {
  public:
    engine::Bound<engine::Label> refreshLabel{this, "refreshLabel"}, lockedLabel{this, "lockedLabel"};
    engine::Bound<engine::Arrangement> offerRow{this, "offerRow"};
    engine::Bound<VipOfferController> offerCard{this, "offerCard"};  // the template of the offers

    void Init();
    void OnEnable() override;
    void FixedUpdate() override;
    void UpdateUI();

  private:
    std::vector<VipOfferController*> m_cards;  // they live as long as the window
    double m_refreshTime = 0;                  // of the offers that are shown
};

}  // namespace game
