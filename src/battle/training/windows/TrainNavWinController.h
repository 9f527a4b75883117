#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/ui/Widgets.h"
#include "ui/hud/HudCounter.h"
#include "ui/manager/WindowController.h"
#include "ui/manager/WindowIds.h"

namespace game {

class EntityController;

struct ArmyBuilding {
    TagEnum tag;
    WindowId window;
};
// The buildings that have a tab in the training frame, in the order of the tabs.
inline constexpr ArmyBuilding ARMY_BUILDINGS[] = {
    {TagEnum::barracks, WindowId::trainTroopsWin},        {TagEnum::oil_barracks, WindowId::trainTroopsWin},
    {TagEnum::air_barracks, WindowId::trainTroopsWin},    {TagEnum::castle, WindowId::trainGeneralWin},
    {TagEnum::spell_factory, WindowId::trainSpellsWin},   {TagEnum::mercenary_camp, WindowId::mercWin},
    {TagEnum::stronghold, WindowId::trainTroopSpellsWin},
};

// One building's tab, with marks for what it is doing.
class TrainNavSlotController : public engine::Controller {
  public:
    using Mark = engine::Bound<engine::SceneObject>;
    engine::Bound<engine::Image> itemSprite{this, "itemSprite"};
    Mark selectedsprite{this, "selectedsprite"}, progresssprite{this, "progresssprite"};
    Mark fullsprite{this, "fullsprite"}, buildsprite{this, "buildsprite"};

    engine::Ref<EntityController> building;
};

// The frame around the training windows: a tab for each army building, the way to the next one, and the resources.
// It lies below the window that it frames, and blocks input and takes the back key for both.
class TrainNavWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    Part nextButton{this, "nextButton"}, backButton{this, "backButton"}, navgrid{this, "navgrid"};
    Part navslot{this, "navslot"};
    engine::Bound<HudCounter> food{this, "curFoodTrainingContainer"}, oil{this, "curOilTrainingContainer"};
    engine::Bound<HudCounter> gold{this, "curGoldTrainingContainer"};

    void Init() override;
    void Show(EntityController& building);
    void Close() override;
    void Update(float seconds) override;
    void FixedUpdate() override { UpdateNavgrid(); }

    void UpdateNavgrid();
    void ShowCounter(TagEnum resource);      // and hides the others; NULL_TAG hides all
    int32_t GetCurrentFactoryIndex() const;  // -1 for a building without a tab

  private:
    void CreateNavgrid();
    void Step(int32_t direction);
    void SwitchTo(EntityController& target, bool right);

    engine::Ref<EntityController> ec;
    std::vector<engine::Ref<TrainNavSlotController>> m_navgridSlots;
};

}  // namespace game
