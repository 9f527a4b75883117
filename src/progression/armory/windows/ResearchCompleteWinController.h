#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

// Shows what a new age brings.
class ResearchCompleteWinController : public WindowController {
  public:
    PENDING("research: the window of a new age; until then a popup takes its place");
    void SetAgeUp(EntityController& /*townHall*/) {}
    static void ConfirmAgeUp(EntityController& townHall);
};

}  // namespace game
