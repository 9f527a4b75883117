#pragma once

#include <memory>

#include "ui/manager/WindowController.h"

namespace game {

class Replay;

// For developers: a list of replays to watch. It is empty whenever it opens; rows are added while it shows.
class ReplaysWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> m_grid{this, "grid"}, m_slot{this, "slot"};

    void AddReplay(const std::shared_ptr<Replay>& replay);
    void OnDisable() override;
};

}  // namespace game
