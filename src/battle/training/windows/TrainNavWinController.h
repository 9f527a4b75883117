#pragma once

#include <cstdint>

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

// Stands around the windows that train, and shows what there is to pay with.
class TrainNavWinController : public WindowController {
  public:
    PENDING("army: the way from one training building to the next");
    void SetTargetFood(int32_t) {}
    void SetMaxFood(int32_t) {}
    void SetTargetOil(int32_t) {}
    void SetMaxOil(int32_t) {}
    void SetTargetGold(int32_t) {}
    void SetMaxGold(int32_t) {}
    void UpdateResources() {}
};

}  // namespace game
