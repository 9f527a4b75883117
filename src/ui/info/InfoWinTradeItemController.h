#pragma once

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

enum class TagEnum : uint16_t;

// Explains a trade good or a currency of the museum.
class InfoWinTradeItemController : public WindowController {
  public:
    PENDING("collections, museum: the window that explains their goods");
    void SetTradeItem(TagEnum) {}
    void SetMuseumItem(TagEnum) {}
};

}  // namespace game
