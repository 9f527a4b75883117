#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

struct BattleConfig;

// What stands around a recorded battle.
class ReplayHudController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> endBattleButton{this, "endBattleButton"};
    engine::Bound<engine::SceneObject> playspeedButton{this, "playspeedButton"};
    engine::Bound<engine::SceneObject> pauseButton{this, "pauseButton"};
    engine::Bound<engine::Label> speedUpLabel{this, "speedUpLabel"};

    PENDING("replays: their HUD");
    void Show(const BattleConfig&) { Object().SetActive(true); }
    void Reset() {}
};

}  // namespace game
