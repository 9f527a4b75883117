#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

PENDING("battles: their window, with the share of damage and the tray of troops");

class DamagePercentWinController : public engine::Component {
  public:
    void OnOpen() {}
};

class DeployTroopsWinController : public engine::Component {
  public:
    void OnOpen() {}
};

// What stands around a battle or a visit.
class BattleWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> nextMatchButton{this, "nextMatchButton"};
    engine::Bound<engine::SceneObject> battleStartTimerWin{this, "battleStartTimerWin"};
    engine::Bound<engine::Label> timerLabel{this, "timerLabel"};
    engine::Bound<engine::SceneObject> damagePercentWin{this, "damagePercentWin"};
    engine::Bound<engine::SceneObject> defenderWin{this, "defenderWin"};
    engine::Bound<engine::SceneObject> deployTroopsWin{this, "deployTroopsWin"};
    engine::Bound<engine::SceneObject> battleTimeRemainingWin{this, "battleTimeRemainingWin"};
    engine::Bound<engine::SceneObject> battleResultWin{this, "battleResultWin"};
    engine::Bound<engine::SceneObject> playspeedButton{this, "playspeedButton"};
    engine::Bound<engine::Label> speedUpLabel{this, "speedUpLabel"};

    void Reset() {}
    void PrepVisit() {}
    void PrepMissileReticles() {}
};

}  // namespace game
