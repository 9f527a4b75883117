#pragma once

#include <string>

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// Articles about the game, by topic.
class EncyclopediaWinController : public WindowController {
  public:
    PENDING("the encyclopedia");
    int Topic = -1;
    bool SetupWindow(int /*topic*/, const std::string& /*entryId*/) { return false; }  // false: no such topic
};

}  // namespace game
