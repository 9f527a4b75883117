#pragma once

#include <functional>

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// The window for valued customers.
class VIPWinController : public WindowController {
  public:
    PENDING("valued customers: their window and its store");
    engine::Bound<engine::SceneObject> storeContainer{this, "storeContainer"};

    void ShowWin(const std::function<void()>& /*onClose*/) {}
    bool ShowVipStore() { return false; }  // false: it can't be shown now
};

}  // namespace game
