#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "ui/manager/WindowController.h"

namespace game {

// One kind of troop.
class UnitTestSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "titleLabel"}, levelLabel{this, "levelLabel"};
    engine::Bound<engine::SceneObject> increaseLevelButton{this, "increaseLevelButton"},
        decreaseLevelButton{this, "decreaseLevelButton"}, selectButton{this, "selectButton"};

    TagEnum type{};
    int32_t level = 1;

    void UpdateUI(bool isSelected);
};

// Shows troops with their animations, sounds and colours beside the barracks. The city's own troops go, and the
// player's state isn't saved from its first opening on.
class UnitTestWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    Part armyGrid{this, "armyGrid"};
    engine::Bound<UnitTestSlotController> armySlot{this, "armySlot"};
    engine::Bound<engine::Label> nationLabel{this, "nationLabel"}, teamColorLabel{this, "teamColorLabel"};
    Part nationButton{this, "nationButton"}, playAttack{this, "playAttack"}, playHurt{this, "playHurt"},
        playDeath{this, "playDeath"}, playWalk{this, "playWalk"}, playCastleIdle{this, "playCastleIdle"},
        teamColorButton{this, "teamColorButton"};
    engine::Bound<engine::Image> troopSprite{this, "troopSprite"};

    static void Open();
    void Init() override;
    void Close() override;

  private:
    void AddRows();
    void Select(UnitTestSlotController& slot);
    void StepLevel(UnitTestSlotController& slot, int32_t step);
    void UpdateUI();

    std::vector<UnitTestSlotController*> m_slots;
    UnitTestSlotController* m_selected = nullptr;
    bool m_teamColor = false;
};

}  // namespace game
