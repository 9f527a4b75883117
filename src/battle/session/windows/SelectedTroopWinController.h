#pragma once

#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

class EntityController;

// Shows one of the selected units with its health. Each tap selects the next and brings it into view.
class SelectedTroopWinController : public engine::Controller {
  public:
    engine::Bound<engine::Image> frontSprite{this, "frontSprite"};
    engine::Bound<engine::ProgressBar> m_healthBar{this, "HealthBar"};

    void Init();
    void OnOpen();
    void AddTroopToSelectedList(EntityController& unit);
    void RemoveTroopFromSelectedList(EntityController& unit);
    void GetNextTroop(bool select);
    void FixedUpdate() override;

  private:
    void UpdateUI();

    std::vector<engine::Ref<EntityController>> m_troops;
    size_t m_currentIndex = 0;  // of the one to show next
    engine::Ref<EntityController> m_currentTroop;
};

}  // namespace game
