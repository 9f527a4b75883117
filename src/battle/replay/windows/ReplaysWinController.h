#pragma once

#include <memory>

#include "ui/manager/WindowController.h"

namespace game {

class AttackHistoryData;

// For developers: the player's last battles, to be watched again.
class ReplaysWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> m_grid{this, "grid"}, m_slot{this, "slot"};

    void OnEnable() override;
    void OnDisable() override;

  private:
    void AddReplay(const std::shared_ptr<AttackHistoryData>& battle);
};

}  // namespace game
