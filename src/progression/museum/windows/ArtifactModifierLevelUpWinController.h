#pragma once

#include "engine/Pending.h"
#include "engine/ui/Label.h"
#include "ui/manager/WindowController.h"

namespace game {

// The window in which what an artifact adds is improved.
class ArtifactModifierLevelUpWinController : public WindowController {
  public:
    PENDING("the museum: improving an artifact");
    static void OnSoftReset() {}  // no answer of the server is awaited any more
};

}  // namespace game
