#pragma once

#include <cstdint>
#include <functional>

#include "battle/training/windows/DisplayTroopsWinController.h"
#include "engine/Tween.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

// Base of the five windows inside the training frame (TrainNavWinController). Each shows one building, a capacity line
// and the owned army, and slides when the frame switches. The frame closes it and blocks input for it.
class TrainingWinController : public WindowController {
  public:
    engine::Bound<engine::Widget> tweenContainer{this, "tweenContainer"};
    engine::Bound<engine::Label> capacityLabel{this, "capacityLabel"};
    engine::Bound<DisplayTroopsWinController> displayTroopsWin{this, "displayTroopsWin"};

    void Init() override {}
    void OnEnable() override {}
    void OnDisable() override;
    void Update(float seconds) override;

    void SetBuilding(EntityController& building);
    EntityController* GetBuilding() const { return m_building.Get(); }
    void UpdateUI();

    // Without the setting TrainNavSlide nothing moves, and onComplete runs at once.
    void SlideOff(bool right, std::function<void()> onComplete);
    void SlideOn(bool fromRight);

  protected:
    // Both run only while the window has a building.
    virtual void OnBuildingChanged() = 0;
    virtual void Refresh() = 0;

    void ShowCapacity(std::string_view textId, const std::string& used, const std::string& capacity);
    static void ShowCounter(TagEnum resource);

  private:
    void PlaceSlide(float share);  // -1: off to the left, 0: in place, 1: off to the right

    engine::Ref<EntityController> m_building;
    engine::Tween m_slide;
    uint32_t m_shownArmyVersion = 0;
};

}  // namespace game
