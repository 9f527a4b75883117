#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

// Tells that a technology or a wonder is finished.
class EventCompleteWinController : public WindowController {
  public:
    PENDING("research, wonders: the window that tells of their end");
    void SetTech(EntityController& /*library*/) {}
    void SetWonder(EntityController&) {}
};

}  // namespace game
