#pragma once

#include <string>

// What rewards, offers and inventories hold, as windows picture it.
namespace game::WinMgr {

// The picture's name. The level counts for items of the archive only.
std::string GetInventoryIcon(const std::string& stringKey, int level);

}  // namespace game::WinMgr
