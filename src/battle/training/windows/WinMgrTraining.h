#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

namespace WinMgr {

PENDING("army: its windows");
inline void ShowMercWin(EntityController&, bool) {}
inline void ShowRetrainArmyWin(bool) {}
inline void OnArmyChanged() {}

}
}  // namespace game
