#pragma once

#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "liveops/inbox/InventoryItem.h"
#include "liveops/inbox/Mail.h"
#include "ui/toolkit/RecyclingGrid.h"

// The two pages of the attack-history window that show what has arrived: messages and items.
namespace game {

// A row of either page. Rows are recycled, so a click acts on what the row shows at that moment.
class InboxSlotController : public engine::Controller {
  public:
    void Init(const Mail& mail);
    void Init(const InventoryItem& item);

  private:
    void SetAction(const std::string& labelId, std::function<void()> action);

    engine::Bound<engine::Image> m_icon{this, "icon"};
    engine::Bound<engine::SceneObject> m_newMark{this, "newMark"}, m_infoButton{this, "infoButton"};
    engine::Bound<engine::Label> m_title{this, "titleLabel"}, m_body{this, "bodyLabel"}, m_corner{this, "cornerLabel"};
    engine::Bound<engine::Button> m_claimButton{this, "claimButton"}, m_deleteButton{this, "deleteButton"};
    engine::Bound<engine::Label> m_claimLabel{this, "claimLabel"};
};

// A list that is filled anew when it shows, and when the player's mail has changed meanwhile.
class InboxPage : public engine::Controller {
  public:
    static void SetDirty() { ++s_version; }

    void OnEnable() override { m_version = s_version - 1; }
    void Update(float) override;

  protected:
    virtual void Refresh() = 0;
    virtual void FillRow(size_t index, InboxSlotController& row) = 0;
    void ShowRows(size_t count, bool resetToOrigin, const std::string& textWhenEmpty);

  private:
    static inline uint32_t s_version = 0;
    uint32_t m_version = 0;
    engine::Bound<engine::SceneObject> m_scroll{this, "rowScroll"}, m_row{this, "inboxSlot"};
    engine::Bound<engine::Label> m_reqLabel{this, "emptyLabel"};
    std::shared_ptr<InfiniteScrollingGridHelper> m_list;
};

class MailPage final : public InboxPage {
  public:
    void OnEnable() override;

  private:
    void Refresh() override;
    void FillRow(size_t index, InboxSlotController& row) override { row.Init(m_mailbox[index]); }

    std::vector<Mail> m_mailbox;  // the newest first
    bool m_startsAtTop = true;
};

class InventoryPage final : public InboxPage {
  public:
    void SetInventoryCategory(int32_t subTab);
    int32_t GetCurrentInventorySubTab() const { return m_subTab; }
    void OnEnable() override;

  private:
    void Refresh() override;
    void FillRow(size_t index, InboxSlotController& row) override { row.Init(m_inventorybox[index]); }
    void RefreshTabs();

    engine::BoundList<engine::Button> m_tabs{this, "subTab"};
    int32_t m_subTab = 0, m_shownSubTab = -1;
    std::vector<InventoryItem> m_inventorybox;
};

}  // namespace game
