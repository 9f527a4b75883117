#pragma once

#include "battle/session/windows/BattlePrepGroups.h"
#include "battle/session/windows/BattleUI.h"

namespace game {

// One cell of the preparation window: something that goes into the battle, or the button that leads to more of it.
class BattlePrepSlotController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> infoButton{this, "infoButton"}, addButton{this, "addButton"};
    engine::Bound<ArmyPicture> picture{this, "picture"};
    engine::Bound<engine::Label> countLabel{this, "countLabel"};
    engine::Bound<engine::SceneObject> textBacking{this, "textBacking"}, defensiveLabel{this, "defensiveLabel"};

    void Show(const BattlePrep::Item& item);
    // With ftueRename the button gets the name by which guided sequences find it.
    void SetIsAddButton(void (*add)(), bool ftueRename);

  private:
    static void Explain(const BattlePrep::Item& item);
};

}  // namespace game
