#pragma once

#include <memory>

#include "engine/ui/Bound.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace game {

struct SaleConfig;
struct SaleItem;

// One of an offer's items in large: what it is, how much of it, what the player needs for it. A tap explains it. The
// template part is `featuredItem` (data/ui/offers/offerParts.ui).
class FeaturedItemWinController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;

    engine::Bound<engine::Image> featuredItemSprite{this, "featuredItemSprite"};
    engine::Bound<engine::Image> featuredMysteryBoxItemSprite{this, "featuredMysteryBoxItemSprite"};
    Text featuredItemLabel{this, "featuredItemLabel"}, featuredItemAmountLabel{this, "featuredItemAmountLabel"};
    Text infoLabel{this, "infoLabel"}, includesLabel{this, "includesLabel"}, requiresLabel{this, "requiresLabel"};
    Text expirationLabel{this, "expirationLabel"}, oldPriceLabel{this, "oldPriceLabel"};
    engine::Bound<engine::SceneObject> infoPanel{this, "infoPanel"};
    Text infoPanelLabel{this, "infoPanelLabel"};

    void Init(const SaleItem& item, const SaleConfig& package);
    void SetTint(engine::Color color);  // of the pictures
    void HideInfo() { infoPanel->SetActive(false); }

  private:
    void ShowResource(const SaleItem& item, const SaleConfig& package);
    void ShowMysteryBox(const SaleItem& item, const SaleConfig& package);
    void ShowBoxContent(const std::string& picture, const std::string& name);
    void FindArtifactInBox(const std::string& lootTable, const std::string& artifactKey);
    void OnTap();

    std::shared_ptr<const SaleItem> m_item;  // also tells a late answer whether it is still wanted
};

}  // namespace game
