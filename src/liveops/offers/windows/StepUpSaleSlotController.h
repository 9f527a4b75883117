#pragma once

#include "liveops/offers/windows/FeaturedItemWinController.h"

namespace game {

struct SaleConfig;

// One step of a sale whose packages are bought in their order. Later ones are seen, but locked.
class StepUpSaleSlotController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Text tierTitleLabel{this, "tierTitleLabel"}, tierNumberLabel{this, "tierNumberLabel"};
    Text priceLabel{this, "priceLabel"}, limitLabel{this, "limitLabel"}, andLabel{this, "andLabel"};
    Part itemGrid{this, "stepItemGrid"}, lockSprite{this, "lockSprite"},
        specialGradContainer{this, "specialGradContainer"};
    engine::Bound<FeaturedItemWinController> featuredItem{this, "featuredItem"};

    // Steps are counted from 1. `itemSlot`: how its other items look.
    void Init(const SaleConfig& package, int tier, int tierCount, bool isLocked, const engine::SceneObject& itemSlot);
    void UpdatePrice(const std::string& formattedPrice) { priceLabel->SetText(formattedPrice); }
};

}  // namespace game
