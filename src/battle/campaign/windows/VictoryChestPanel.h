#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// The victory chest in the combat choice window: it collects stars, waits to be claimed, or cools down.
class VictoryChestPanel : public engine::Controller {
  public:
    engine::Bound<engine::Image> chestSprite{this, "chestSprite"};
    engine::Bound<engine::SceneObject> chestAnimation{this, "chestAnimation"}, claimButton{this, "claimButton"};
    engine::Bound<engine::ProgressBar> victoryStarProg{this, "victoryStarProg"};
    engine::Bound<engine::Label> victoryStarTitleLabel{this, "victoryStarTitleLabel"};
    engine::Bound<engine::Label> victoryStarsLabel{this, "victoryStarsLabel"};
    engine::Bound<engine::Label> timerVictoryStars{this, "timerVictoryStars"};

    void UpdateVictoryStarDisplay();
    static void VictoryStarBonusButton();
    void FixedUpdate() override;
};

}  // namespace game
