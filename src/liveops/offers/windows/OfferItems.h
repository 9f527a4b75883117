#pragma once

#include <vector>

#include "engine/ui/Image.h"
#include "liveops/offers/windows/OfferItemController.h"

namespace game {

// One of the things that an offer holds (the template part `offerItem`).
class OfferTileController : public OfferItemController {
  public:
    engine::Bound<engine::Image> picture{this, "picture"};
    engine::Bound<engine::Label> nameLabel{this, "nameLabel"}, amountLabel{this, "amountLabel"};
    engine::Bound<engine::Label> levelLabel{this, "levelLabel"};

    void Init(const SaleItem& item, bool showLevel);  // once: it grows by what it has to say
};

// Fills a column with a tile for each item.
void ShowOfferItems(engine::SceneObject& list, const engine::SceneObject& tile, const std::vector<SaleItem>& items,
                    bool showLevels);

}  // namespace game
