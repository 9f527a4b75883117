#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

PENDING("university: its window, with the trees of its masters");

struct MasteryTreeController {
    static void Reset() {}  // what all trees share
};

// The university's window.
class MasteryWinController : public WindowController {
  public:
    void SetUniversity(EntityController&) {}
    void UpdateUI() {}
};

}  // namespace game
