#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "server/RequestLock.h"
#include "social/leagues/windows/RecruitPage.h"
#include "ui/manager/WindowController.h"

namespace game {

class AttackHistoryData;
struct BXmlNode;

// The window of past battles, with the inbox and the items that wait to be claimed. It reopens on the tab that was open
// last, unless there is news.
class AttackHistoryWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    enum class Tab : uint8_t { Defense, Attack, Inbox, Inventory, Recruits };

    // Where items are listed. The names are keys of the saved player.
    enum class INVENTORY_SUB_TABS : int32_t { CHEST_TAB, RESOURCE_TAB, BUILDING_TAB, COMBAT_TAB, MISC_TAB };
    static INVENTORY_SUB_TABS GetInventoryCategory(const std::string& item);  // its name, without a level
    static std::string_view GetSubTabName(INVENTORY_SUB_TABS tab);

    Part defenseNotifPanel{this, "defenseNotifPanel"}, inboxNotifPanel{this, "inboxNotifPanel"};
    Part inventoryNotifPanel{this, "inventoryNotifPanel"};
    Part battleHistoryContainer{this, "battleHistoryContainer"}, attackHistorySlot{this, "attackHistorySlot"};
    Part recruitTab{this, "recruitTab"}, recruitNotifPanel{this, "recruitNotifPanel"};
    engine::Bound<RecruitPage> recruitContainer{this, "recruitContainer"};
    Part inboxContainer{this, "inboxContainer"}, inventoryContainer{this, "inventoryContainer"};
    engine::Bound<engine::Label> reqLabel{this, "reqLabel"}, UTCLabel{this, "UTCLabel"};

    AttackHistoryWinController();
    ~AttackHistoryWinController() override;

    void Init() override;
    void Close() override;
    void OnDisable() override;
    void FixedUpdate() override;

    void Show(std::optional<Tab> tab = {});  // without a tab, opens the one with news
    void OpenTab(Tab tab);
    void UpdateUI(bool resetToOrigin);
    void HandleChatStatusChange();
    static void SetInboxDirty();        // the mail has changed
    static bool RefuseWhileClaiming();  // tells the player to wait

    void SetInventoryCategory(INVENTORY_SUB_TABS subTab);
    void CancelClaims();                   // of items that are being placed
    static bool IsClaimingAnotherToken();  // an artifact is being made

  private:
    struct Lists;  // keeps the list helpers out of this header, which the player's inventory includes

    void UpdateBattleLog(bool resetToOrigin);
    void ShowBattleLog(bool resetToOrigin);
    void ReloadAttackLog();
    bool ShowsBattles() const { return m_tab == Tab::Defense || m_tab == Tab::Attack; }
    void UpdateNotifs();
    void Explain(const char* textId);  // shows a text in place of a list; null hides it

    std::unique_ptr<Lists> m_lists;
    Tab m_tab = Tab::Defense;
    bool m_mailDirty = false;
    RequestLock m_logRequest;
};

// The tab settings in a kind's definition.
class InventoryCategoryHelperConfig {
  public:
    AttackHistoryWinController::INVENTORY_SUB_TABS category;
    explicit InventoryCategoryHelperConfig(const BXmlNode& node);
};

}  // namespace game
