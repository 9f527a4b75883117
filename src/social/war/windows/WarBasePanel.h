#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/war/WorldWarDotData.h"

namespace game {

class WorldWarDotController;

// What the panels of the selected base share: who owns it, its coalitions, a visit, the spy, and the next base. The
// template part `warBasePanel`.
class WarBasePanel : public engine::Controller {
  public:
    engine::Bound<engine::Label> nameLabel{this, "baseNameLabel"}, rankLabel{this, "baseRankLabel"};
    engine::Bound<engine::Label> levelLabel{this, "baseLevelLabel"}, ageNationLabel{this, "ageNationLabel"};
    engine::Bound<engine::Image> rankSprite{this, "rankSprite"}, colorPaneSprite{this, "colorPaneSprite"};
    engine::Bound<engine::Image> nextButtonSprite{this, "nextButtonSprite"}, backButtonSprite{this, "backButtonSprite"};
    engine::Bound<engine::SceneObject> playerCarouselNext{this, "playerCarouselNext"};
    engine::Bound<engine::SceneObject> playerCarouselBack{this, "playerCarouselBack"};
    engine::Bound<engine::Button> scoutButton{this, "scoutButton"}, spyButton{this, "spyButton"};
    engine::Bound<engine::Label> scoutButtonLabel{this, "scoutButtonLabel"};
    engine::Bound<engine::SceneObject> offensiveBuffs{this, "offensiveBuffs"}, defensiveBuffs{this, "defensiveBuffs"};
    engine::Bound<engine::SceneObject> buffSlot{this, "buffSlot"};

  protected:
    void InitBase(const char* spyEvent);  // spyEvent: the name of a tap on the spy button in the event history
    void SetDot(WorldWarDotController* dot);
    WorldWarDotData* Dot() const;  // null while none is selected
    void ShowOwner(const WorldWarDotData& dot);
    void ShowBuffs(const WorldWarDotData& dot);
    void UpdateSpyButton();

    engine::Ref<WorldWarDotController> selectedDotController;
};

}  // namespace game
