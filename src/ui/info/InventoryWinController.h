#pragma once

#include "engine/ui/Bound.h"

namespace game {

class CollectionCellController;

// The HUD's panel with the player's trade goods. With an embassy it lists the national ones too.
class InventoryWinController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> itemBucket{this, "itemBucket"}, itemCell{this, "itemCell"};
    engine::Bound<engine::Label> maxLabel{this, "maxLabel"}, increaseLabel{this, "increaseLabel"};

    void Show();
    void UpdateUI();
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace game
