#pragma once

#include <vector>

#include "battle/session/windows/BattleUI.h"
#include "engine/ui/Image.h"
#include "liveops/offers/windows/OfferItemController.h"
#include "ui/toolkit/UtilEntityIcons.h"

namespace game {

// One of the things that an offer holds (the template part `offerItem`).
class OfferTileController : public OfferItemController {
  public:
    engine::Bound<ArmyPicture> picture{this, "picture"};
    engine::Bound<engine::Image> buildingSprite{this, "buildingSprite"};  // replaces `picture` for buildings
    engine::Bound<engine::SceneObject> iconParent{this, "iconParent"};
    engine::Bound<engine::Label> nameLabel{this, "nameLabel"}, amountLabel{this, "amountLabel"};
    engine::Bound<engine::Label> levelLabel{this, "levelLabel"};

    void Init(const SaleItem& item, bool showLevel);  // call it only once, as the tile grows with its texts

  private:
    void ShowPicture(const SaleItem& item);

    Util::IconSprites m_iconSprites;
};

// Fills a column with a tile for each item.
void ShowOfferItems(engine::SceneObject& list, const engine::SceneObject& tile, const std::vector<SaleItem>& items,
                    bool showLevels);

}  // namespace game
