#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// What the player can pay research with.
class ResourceBar : public engine::Controller {
  public:
    void UpdateUI();

  private:
    engine::Bound<engine::SceneObject> m_oilCounter{this, "oilCounter"};
    engine::Bound<engine::Label> m_gold{this, "goldLabel"}, m_food{this, "foodLabel"}, m_oil{this, "oilLabel"};
    engine::Bound<engine::Label> m_crowns{this, "gemLabel"};
};

}  // namespace game
