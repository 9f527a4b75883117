#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// The panel of what a city may yield. The place for a single trade good stays empty: the panel below it lists them all.
class LootWinController : public engine::Controller {
  public:
    engine::Bound<engine::Label> collectibleLabel{this, "collectibleLabel"};
    engine::Bound<engine::Image> collectibleSprite{this, "collectibleSprite"};

    void OnEnable() override { OnOpen(); }
    void OnOpen();
};

}  // namespace game
