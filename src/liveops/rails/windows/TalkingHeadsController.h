#pragma once

#include "engine/Pending.h"
#include "engine/ui/Bound.h"

namespace game {

// One who speaks to the player during a guided sequence.
class TalkingHeadsController : public engine::Controller {
  public:
    PENDING("guided sequences: their speakers");
    void Hide() { Object().SetActive(false); }
    void HideContinueButton() {}
};

}  // namespace game
