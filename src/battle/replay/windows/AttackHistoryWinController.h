#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/Pending.h"

namespace game {

struct BXmlNode;

// The window of past battles, with the inbox and the items that wait to be claimed.
class AttackHistoryWinController {
  public:
    // Where items are listed. The names are keys of the saved player.
    enum class INVENTORY_SUB_TABS : int32_t { CHEST_TAB, RESOURCE_TAB, BUILDING_TAB, COMBAT_TAB, MISC_TAB };
    static INVENTORY_SUB_TABS GetInventoryCategory(const std::string& item);  // its name, without a level
    static std::string_view GetSubTabName(INVENTORY_SUB_TABS tab);

    PENDING("attack history: its window shows at once what has changed in the inbox, and knows its claims");
    static void SetInboxDirty() {}
    static bool IsClaimingAnotherToken() { return false; }  // the server is crafting an artifact for one
    void CancelClaims() {}                                  // of items that are being placed
};

// What a kind's definition says about the tab.
class InventoryCategoryHelperConfig {
  public:
    AttackHistoryWinController::INVENTORY_SUB_TABS category;
    explicit InventoryCategoryHelperConfig(const BXmlNode& node);
};

}  // namespace game
