#pragma once

#include "engine/Pending.h"
#include "ui/WinMgr.h"

// Operations whose windows aren't built yet. Each moves to the header of its feature with them.
namespace game {

class EntityController;
enum class TagEnum : uint16_t;

namespace WinMgr {

PENDING("windows: terms of service; tactics of troops; alliance laws");
inline void ShowTOSWin(const Action& OnAccept) {
    OnAccept();
}
inline void ShowTrainTroopSpellsAction(EntityController&) {}
inline void ShowAllianceLawWin() {}
inline void TryAllianceLevelUpWin() {}  // if one waits to be shown

}  // namespace WinMgr
}  // namespace game
