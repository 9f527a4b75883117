#pragma once

#include <cstdint>

#include "ui/manager/WindowController.h"

namespace game {

// The names of those who made the game, one list for each year. It rises by itself and begins anew.
class CreditsWinController : public WindowController {
  public:
    static constexpr int32_t EARLIEST_YEAR = 2014, LATEST_YEAR = 2020;

    engine::Bound<engine::Button> leftButton{this, "leftButton"}, rightButton{this, "rightButton"};
    engine::Bound<engine::Label> yearLabel{this, "yearLabel"};
    engine::Bound<engine::SceneObject> creditsPanel{this, "creditsPanel"}, creditsList{this, "creditsList"};
    engine::Bound<engine::Label> nameSlot{this, "nameSlot"}, headingSlot{this, "headingSlot"};

    void Init() override;
    void OnEnable() override;
    void Update(float seconds) override;

  private:
    void UpdateYear(int32_t year);

    int32_t m_yearIndex = LATEST_YEAR;
    float m_risen = 0;
};

}  // namespace game
