#pragma once

#include <memory>
#include <string>

namespace game {
struct LootItem;
struct SaleItem;
struct UIImageConfig;
}  // namespace game

// Names and pictures for the contents of rewards, offers and inventories.
namespace game::WinMgr {

std::string GetDisplayNameTextOnly(const std::string& keyString, int level);  // empty for what has no name
std::string GetDisplayName(const SaleItem& item);
// Opens the page that explains it, if there is one.
void ShowInfo(const std::string& keyString, int level);
void ShowInfo(const LootItem& item);  // of a box: what it may hold
void ShowInfo(const SaleItem& item);

// The picture's name. The level counts for items of the archive only.
std::string GetInventoryIcon(const std::string& stringKey, int level);
std::shared_ptr<const UIImageConfig> GetImageConfig(const std::string& stringKey);  // null unless it can be placed

// A picture of the goods flies to the HUD's inventory button. Several in a row follow each other.
void QueueTradeGoodIntoInventory(const std::string& spriteId, int amount);

}  // namespace game::WinMgr
