#pragma once

#include "ui/manager/WindowController.h"

namespace game {

// Shown while a battle's result is on its way to the server. When that takes too long it offers the way home.
class SendingBattleResultsController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> sendingResultsContainer{this, "sendingResultsContainer"};
    engine::Bound<engine::SceneObject> connectionErrorContainer{this, "connectionErrorContainer"};
    engine::Bound<engine::SceneObject> homeButton{this, "homeButton"};
    engine::Bound<engine::Label> timerLabel{this, "timerLabel"};
    bool AutoCloseOnQueueEmpty = false;  // it then goes on to the result

    void Init() override;
    void Close() override;  // only once the time has run out
    void Show(bool autoCloseOnQueueEmpty);
    void FixedUpdate() override;

  private:
    void UpdateUI();

    double startTime = 0;
    bool timeout = false;
};

}  // namespace game
