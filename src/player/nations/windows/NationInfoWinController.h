/*
 * Declares the window that presents one nation: SetNation fills the bound widgets and stores the
 * nation with its action, and the button that Init wires up passes both on.
 */
#pragma once

#include <functional>

#include "config/tags/TagEnum.h"
#include "ui/info/KeyValuePairListController.h"
#include "ui/manager/WindowController.h"

namespace game {

// A single nation, with a button to choose it.
class NationInfoWinController : public WindowController {
  public:
    engine::Bound<engine::Image> unitSprite{this, "unitSprite"};
    engine::Bound<engine::Label> uniqueUnitLabel{this, "uniqueUnitLabel"};
    engine::Bound<engine::Label> bodyUniqueUnitBonusLabel{this, "bodyUniqueUnitBonusLabel"};
    engine::Bound<engine::Label> nationBodyLabel{this, "nationBodyLabel"};
    engine::Bound<KeyValuePairListController> nationBonusListController{this, "nationBonusListController"};
    engine::Bound<engine::Button> selectButton{this, "selectButton"};

    void Init() override;
    void SetNation(TagEnum nation, std::function<void(TagEnum)> onChosen);

  private:
    TagEnum m_nation{};
    // May be empty; NationWindows::Choose then sets the nation on the player itself instead of
    // calling it.
    std::function<void(TagEnum)> m_callback;
};

}  // namespace game
