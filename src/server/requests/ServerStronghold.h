#pragma once

#include <cstdint>
#include <functional>

#include "config/tags/TagEnum.h"

// Changes of the stronghold's tray. They leave at once; after the answer the tray is requested again.
namespace game::ServerHVMREST {

struct TrayItem {
    TagEnum type{};
    int32_t level = 1;
    bool isTroop = false;  // an air mercenary, not a tactic
};
using TrayAction = std::function<void(bool isDone)>;

void AddTroopSpellToTroopTray(int32_t playerId, int32_t strongholdLevel, TrayItem item, TrayAction OnComplete);
void RemoveTroopSpellFromTroopTray(int32_t playerId, int32_t strongholdLevel, TrayItem item, TrayAction OnComplete);

}  // namespace game::ServerHVMREST
