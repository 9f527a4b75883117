#pragma once

#include "engine/Ref.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

// Names the new age that the town hall is ready for, and what there can be more of in it. The age begins with OK; a
// window that is closed in another way comes back with the next tap on the town hall.
class ResearchCompleteWinController : public WindowController {
  public:
    void Init() override;
    void SetAgeUp(EntityController& townHall);

  private:
    void CompleteAgeUp();

    engine::Bound<engine::Label> m_upgrades{this, "upgradesLabel"};
    engine::Bound<engine::SceneObject> m_grid{this, "upgradesGrid"}, m_slot{this, "upgradesSlot"};
    engine::Bound<engine::Button> m_ok{this, "okButton"};

    engine::Ref<EntityController> m_townHall;
};

}  // namespace game
