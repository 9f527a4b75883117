#pragma once

#include <memory>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

struct SaleItem;

// An item of an offer, in large (FeaturedItemWinController) or as a tile (OfferTileController). It says which building
// the player lacks for it and how long it lasts. A tap opens its page; currencies have none, and are explained in
// place.
class OfferItemController : public engine::Controller {
  public:
    engine::Bound<engine::Label> requiresLabel{this, "requiresLabel"}, expirationLabel{this, "expirationLabel"};
    engine::Bound<engine::SceneObject> infoPanel{this, "infoPanel"};
    engine::Bound<engine::Label> infoPanelLabel{this, "infoPanelLabel"};

    void HideInfo() { infoPanel->SetActive(false); }
    // What the player lacks to make use of it: a building, or a level of the archive. Empty: nothing.
    static std::string DescribeRequirement(const SaleItem& item);

  protected:
    void SetItem(const SaleItem& item, engine::SceneObject& touched);

    std::shared_ptr<const SaleItem> m_item;

  private:
    void OnTap();
};

}  // namespace game
