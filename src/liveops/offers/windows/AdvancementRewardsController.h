#pragma once

#include <cstdint>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

// A new age and the crowns that it will bring; below the last one, a word about what follows.
class AdvancementRewardsSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "ageTitleLabel"}, ageLabel{this, "ageLabel"};
    engine::Bound<engine::Label> valueLabel{this, "valueLabel"};

    void Init(const std::string& age, int32_t value);
    void InitCap();
};

// Shows the crowns that the advancement rewards would pay to this player: at once, and with each later age.
class AdvancementRewardsController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "initialTitleLabel"}, initialPayoutLabel{this, "initialPayoutLabel"};
    engine::Bound<engine::Label> plusLabel{this, "plusLabel"};
    engine::Bound<engine::SceneObject> table{this, "advancementRewardsTable"}, slot{this, "advancementRewardsSlot"};

    void Show();
    void Hide() { Object().SetActive(false); }

  private:
    AdvancementRewardsSlotController& AddRow() const;
};

}  // namespace game
