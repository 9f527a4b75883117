#pragma once

#include <cstdint>

#include "engine/ui/Bound.h"
#include "ui/toolkit/RVGStateView.h"
#include "world/items/Consumable.h"

namespace game {

class SpeedUpUseController;

// A row of the speed-up window: an item with minus and plus, the video offer, or the request to the alliance.
class SpeedUpUseSlotController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;
    using Button = engine::Bound<engine::Button>;

    Text nameLabel{this, "nameLabel"}, amountLabel{this, "amountLabel"}, addedLabel{this, "addedLabel"};
    engine::Bound<engine::Image> itemSprite{this, "itemSprite"};
    Button minusButton{this, "minusButton"}, plusButton{this, "plusButton"};
    Button watchButton{this, "watchButton"}, requestButton{this, "requestButton"};
    Text cooldownLabel{this, "cooldownLabel"};
    engine::Bound<engine::SceneObject> activeMarker{this, "activeMarker"};

    void Init(const Consumable& item, int32_t ownedCount, SpeedUpUseController& window);
    void InitForVideoRewards(const Consumable& item, SpeedUpUseController& window);
    void InitAllianceRequest(SpeedUpUseController& window);
    void UpdateUI();

  private:
    void Show(const Consumable& item, const char* state, SpeedUpUseController& window);
    void AddSpeedUp();
    void WatchVideo();
    void AskForHelp();

    engine::Ref<SpeedUpUseController> m_speedUpUseWin;
    Consumable m_consumable;
    int32_t m_amount = 0;  // that the player owns; 0 on the other two kinds of row
};

}  // namespace game
