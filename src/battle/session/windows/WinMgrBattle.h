#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

namespace WinMgr {

PENDING("battles: the windows before and after");
inline void UpdateBattlePrepWin() {}
inline void ShowInventoryWin(int32_t) {}

}  // namespace WinMgr
}  // namespace game
