/*
 * Declares the panel for one offer item in large, on top of the stored item, the requirement lines
 * and the tap handling of its base class. Init may be called again to show a different item.
 */
#pragma once

#include "engine/ui/Image.h"
#include "liveops/offers/windows/OfferItemController.h"

namespace game {

struct SaleConfig;

// One of an offer's items in large. The template part is `featuredItem` (data/ui/offers/offerParts.ui).
class FeaturedItemWinController : public OfferItemController {
  public:
    using Text = engine::Bound<engine::Label>;

    engine::Bound<engine::Image> featuredItemSprite{this, "featuredItemSprite"};
    // Active only once a content to show has been determined for a mystery box.
    engine::Bound<engine::Image> featuredMysteryBoxItemSprite{this, "featuredMysteryBoxItemSprite"};
    Text featuredItemLabel{this, "featuredItemLabel"}, featuredItemAmountLabel{this, "featuredItemAmountLabel"};
    // infoLabel has two uses: the package's banner text for a currency, and the chance line for a
    // box's content.
    Text infoLabel{this, "infoLabel"}, includesLabel{this, "includesLabel"};
    Text oldPriceLabel{this, "oldPriceLabel"};

    void Init(const SaleItem& item, const SaleConfig& package);
    void SetTint(engine::Color color);  // of the pictures

  private:
    void ShowResource(const SaleItem& item, const SaleConfig& package);
    void ShowMysteryBox(const SaleItem& item, const SaleConfig& package);
    void ShowBoxContent(const std::string& picture, const std::string& name);
    // Returns before the loot table is there; the reply fills the panel.
    void FindArtifactInBox(const std::string& lootTable, const std::string& artifactKey);
};

}  // namespace game
