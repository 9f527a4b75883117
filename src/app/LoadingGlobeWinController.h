#pragma once

#include "engine/Pending.h"
#include "engine/ui/Bound.h"

namespace game {

// Covers the way into the city, and from there to a battle.
class LoadingGlobeWinController : public engine::Controller {
  public:
    engine::Bound<engine::Label> versionLabel{this, "versionLabel"};

    PENDING("the globe screen");
    void SetWindowActive(bool active) { Object().SetActive(active); }
    void SetInitialLoad() {}
    void OnSoftReset() {}
};

}  // namespace game
