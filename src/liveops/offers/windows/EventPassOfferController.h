#pragma once

#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"
#include "liveops/events/windows/EventRewardSlotController.h"

namespace game {

// What the live event's pass holds for this player: rewards that are earned already and wait for it, its boosts, what
// it adds to the event's goals, and its greatest reward.
class EventPassOfferController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    engine::Bound<engine::Label> rewardUnlockLabel{this, "rewardUnlockLabel"}, claimableLabel{this, "claimableLabel"};
    engine::Bound<EventRewardSlotController> lastReward{this, "lastReward"};
    Part claimableGrid{this, "claimableGrid"}, claimableSlot{this, "claimableSlot"};
    Part bonusTable{this, "bonusTable"}, bonusSlot{this, "passBonusSlot"};

    void Show();
    void Hide() { Object().SetActive(false); }

  private:
    void AddBonus(const std::string& title, const std::string& amount);
};

}  // namespace game
