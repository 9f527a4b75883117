#pragma once

#include "ui/manager/WindowController.h"

namespace game {

// Tells of an age that can't be played yet.
class ComingSoonAgeWinController : public WindowController {
  public:
    engine::Bound<engine::Label> body{this, "body"};
    engine::Bound<engine::Label> button{this, "button"};  // the caption of the one that closes it

    void Show(int age);
};

}  // namespace game
