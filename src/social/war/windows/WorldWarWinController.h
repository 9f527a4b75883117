#pragma once

#include <vector>

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// The map of a war between alliances.
class WorldWarWinController : public WindowController {
  public:
    PENDING("alliance war: its map");
    engine::Bound<engine::SceneObject> dotInfo{this, "dotInfo"};              // the sign above a base, to be copied
    static inline std::vector<engine::Ref<engine::SceneObject>> dotInfoPool;  // idle copies
};

}  // namespace game
