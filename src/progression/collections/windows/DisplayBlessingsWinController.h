#pragma once

#include <cstdint>

#include "engine/ui/Bound.h"

namespace game {

class EntityController;

// One blessing that is in force, with the time that it has left. A tap explains it.
class DisplayBlessingsSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Image> m_frontSprite{this, "frontSprite"};
    engine::Bound<engine::Label> m_timerLabel{this, "blessingTimerLabel"};

    void Init(EntityController& blessing);
    void FixedUpdate() override { UpdateCount(); }

  private:
    void UpdateCount();

    engine::Ref<EntityController> m_ec;
    int32_t m_count = -1;  // the seconds that are shown
};

// The panel of the collections window that lists what is in force.
class DisplayBlessingsWinController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> grid{this, "blessingGrid"};
    engine::Bound<DisplayBlessingsSlotController> slot{this, "blessingSlot"};

    void UpdateUI(const EntityController& tradeBuilding, bool isTempleBattlePrep);
};

}  // namespace game
