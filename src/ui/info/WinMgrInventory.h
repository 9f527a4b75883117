#pragma once

#include <string>

// What rewards, offers and inventories hold, as windows picture it.
namespace game::WinMgr {

// The picture's name. The level counts for items of the archive only.
std::string GetInventoryIcon(const std::string& stringKey, int level);

// A picture of the goods flies to the HUD's inventory button. Several in a row follow each other.
void QueueTradeGoodIntoInventory(const std::string& spriteId, int amount);

}  // namespace game::WinMgr
