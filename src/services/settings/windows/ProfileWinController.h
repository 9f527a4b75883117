#pragma once

#include "ui/manager/WindowController.h"

namespace game {

// The player's level and deeds.
class ProfileWinController : public WindowController {
  public:
    engine::Bound<engine::Label> playerLevel{this, "playerLevel"};

    void Init() override;  // each time it is shown

  private:
    bool m_isSetUp = false;
};

}  // namespace game
