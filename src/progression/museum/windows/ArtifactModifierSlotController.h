#pragma once

#include "engine/Pending.h"

namespace game {

// One of the things that an artifact adds, in the museum's windows.
struct ArtifactModifierSlotController {
    PENDING("the museum: drawing anew what an artifact adds");
    static void OnSoftReset() {}  // no answer of the server is awaited any more
};

}  // namespace game
