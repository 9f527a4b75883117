#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

enum class TagEnum : uint16_t;

// The consumables that the archive holds.
class ArchiveInventoryWinController : public WindowController {
  public:
    PENDING("the archive: its window");
    void Show(TagEnum /*category*/) {}
};

}  // namespace game
