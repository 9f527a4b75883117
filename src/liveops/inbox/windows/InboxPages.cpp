/*
 * Fills the mail and inventory pages and the rows they share. A change raises a version number
 * common to both pages; each page compares it in Update and calls its own Refresh when it differs.
 * Refresh rebuilds the page's vector first and then calls ShowRows, whose grid asks for cells by
 * index through FillRow. FillRow passes the entry to the Init of the row, which sets all widgets
 * anew because the row may have shown something else before.
 */
#include "liveops/inbox/windows/InboxPages.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/events/buildings/EventBuildingHelper.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<InboxSlotController> s_inboxSlot("InboxSlotController");
const engine::TemplateComponent<MailPage> s_mailPage("MailPage");
const engine::TemplateComponent<InventoryPage> s_inventoryPage("InventoryPage");

// Ties a sub-tab to its text and to the player's flag for unseen items, held as a member pointer
// so that one loop can serve all the tabs.
struct InventorySubTab {
    std::string_view caption;
    bool PlayerInventory::*isUnseen;
};

// In the order of INVENTORY_SUB_TABS.
constexpr InventorySubTab INVENTORY_SUB_TAB_ROWS[] = {
    {"inventory_chests", &PlayerInventory::unseenChest},
    {"inventory_resources", &PlayerInventory::unseenResource},
    {"inventory_buildings", &PlayerInventory::unseenBuilding},
    {"inventory_combat", &PlayerInventory::unseenCombat},
    {"inventory_misc", &PlayerInventory::unseenMisc},
};

engine::Label& LabelOfTab(const engine::Button& tab, std::string_view name) {
    return *tab.Object().FindDescendant(name)->GetComponent<engine::Label>();
}

}  // namespace

// An empty label id hides the button. The click action is replaced even then, so a recycled row
// does not keep the action of its former entry.
void InboxSlotController::SetAction(const std::string& labelId, std::function<void()> action) {
    Util::SetActive(m_claimButton.Get(), !labelId.empty());
    if (!labelId.empty()) m_claimLabel->SetText(MiscMessageMgr::GetWithLoc(labelId));
    m_claimButton->SetOnClick(engine::Callback<>(std::move(action)));
}

void InboxSlotController::Init(const Mail& mail) {
    Object().SetName("mail_" + mail.id);
    m_icon->SetSpriteName(mail.Picture());
    m_title->SetText(mail.title);
    m_body->SetText(mail.body);
    // The text is first allowed to shrink, because only then does the block tell which size would
    // fit. With a wanted size of 20 the limit is 16: a text that fits at 17 stays shrunk, one that
    // needs 15 counts as long and is clamped at full size instead.
    m_body->SetOverflow(engine::Label::Overflow::Shrink);
    constexpr float READABLE = 0.8f;  // of the wanted size
    const bool isLong = m_body->Block().fontSize < READABLE * m_body->FontSize();
    if (isLong) m_body->SetOverflow(engine::Label::Overflow::Clamp);
    // The text leaves out seconds, so a mail that is 12 seconds old, or dated slightly ahead of
    // the clock, counts as one minute old.
    const double age = std::max(60.0, Main::getTime() - mail.time);
    m_corner->SetText(MiscMessageMgr::GetWithLoc("mail_ago", UIMarkup::GetTimeStringSansSeconds(age)));
    m_newMark->SetActive(false);
    m_infoButton->SetActive(isLong);
    // The mail is captured by value, since the page clears its vector on each refresh while the
    // row may live on.
    Util::SetOnClick(m_infoButton, engine::Callback<>([mail] { mail.Read(); }));
    Util::SetActive(m_deleteButton.Get(), true);
    m_deleteButton->SetOnClick(engine::Callback<>([mail] { mail.Delete(); }));
    // A long mail without an action of its own uses the main button for reading. With an action,
    // the info button remains the way to the full text.
    if (isLong && mail.ActionLabel().empty())
        SetAction("mail_read", [mail] { mail.Read(); });
    else
        SetAction(mail.ActionLabel(), [mail] { mail.Act(); });
}

void InboxSlotController::Init(const InventoryItem& item) {
    Object().SetName("item_" + item.loot.key);
    Extensions::SetUISpriteNameUsingXmlId(m_icon, item.loot.GetSpriteName());
    m_title->SetText(item.loot.GetDisplayName());
    m_body->SetText(
        MiscMessageMgr::GetWithLoc("inventory_amount", NumericFormatter::ToDelimitedString(item.loot.amount)));
    // An expiration time that is not ahead of now, such as 0, gives no countdown; the corner then
    // describes the stay by the item's tag.
    const double timeLeft = item.expirationTime - Main::getTime();
    m_corner->SetText(timeLeft > 0
                          ? MiscMessageMgr::GetWithLoc("timed_quest_ends_in", UIMarkup::GetTimeString(timeLeft))
                          : EventBuildingHelper::DescribeStay(item.tag));
    m_newMark->SetActive(item.isNew);
    m_infoButton->SetActive(true);
    Util::SetOnClick(m_infoButton, engine::Callback<>([loot = item.loot] { WinMgr::ShowInfo(loot); }));
    Util::SetActive(m_deleteButton.Get(), false);
    // Captures the key and looks the item up at the click, because it may have been claimed or
    // have changed since the row was drawn. If it is gone, the click does nothing.
    SetAction(item.ClaimLabel(), [key = item.key] {
        if (const std::optional<InventoryItem> held = InventoryItem::Find(key)) held->Claim();
    });
}

// The exchange notes the current version while it compares the old one, so several changes between
// two frames cost one refresh.
void InboxPage::Update(float) {
    if (std::exchange(m_version, s_version) != s_version && Main::player() && Main::pm()) Refresh();
}

void InboxPage::ShowRows(size_t count, bool resetToOrigin, const std::string& textWhenEmpty) {
    constexpr int ROWS_IN_VIEW = 6;
    m_reqLabel->SetText(count == 0 ? textWhenEmpty : std::string());
    // The grid is built at the first refresh and reused later, which lets the scroll position
    // survive a refresh without a reset.
    if (!m_list) {
        m_list = std::make_shared<InfiniteScrollingGridHelper>();
        m_list->OnCellActivated = [this](int index, engine::SceneObject& cell) {
            FillRow(static_cast<size_t>(index), *cell.GetComponent<InboxSlotController>());
        };
        m_list->Init(*m_scroll, *m_row, ROWS_IN_VIEW, static_cast<int>(count), "inbox");
    }
    // FillRow indexes the vector without a check, so the count must be the size of the vector that
    // Refresh has just rebuilt.
    m_list->SetNumTotalCells(static_cast<int>(count));
    m_list->Update(resetToOrigin);
}

void MailPage::OnEnable() {
    InboxPage::OnEnable();
    m_startsAtTop = true;
}

void MailPage::Refresh() {
    Player& player = *Main::player();
    m_mailbox.clear();
    for (const JsonValue& record : player.GetMail()) m_mailbox.push_back(Mail::Of(record));
    std::ranges::reverse(m_mailbox);
    // True for the first refresh after the page is enabled, so the view is logged once per opening
    // and not at each later change.
    const bool isOpening = std::exchange(m_startsAtTop, false);
    ShowRows(m_mailbox.size(), isOpening || player.unseenMailCount > 0, MiscMessageMgr::GetWithLoc("mail_empty"));
    if (isOpening && !m_mailbox.empty()) Analytics::GetEvent<MultiwinEvent>().ViewInbox(m_mailbox.front().title);
    // Reset last, since the count decides above whether the list jumps to its top.
    if (player.unseenMailCount > 0) player.ResetMailCount();
}

void InventoryPage::OnEnable() {
    InboxPage::OnEnable();
    m_shownSubTab = -1;  // the list starts at its top
    for (size_t i = 0; i < m_tabs.size(); ++i)
        m_tabs[i]->SetOnClick({this, [this, i](engine::SceneObject*) {
                                   DBG::AddEventHistory("inventory_tab_pressed");
                                   SetInventoryCategory(static_cast<int32_t>(i));
                                   Analytics::GetEvent<DialogEvent>(WinMgr::GetWindow(WindowId::attackHistoryWin))
                                       .ChangeTab("inventory_log");
                               }});
}

// Redraws nothing itself: the next Update sees the raised version and refreshes. Refresh uses the
// value as an array index unchecked, so it must be from 0 to 4.
void InventoryPage::SetInventoryCategory(int32_t subTab) {
    m_subTab = subTab;
    SetDirty();
}

void InventoryPage::Refresh() {
    const InventorySubTab& tab = INVENTORY_SUB_TAB_ROWS[m_subTab];
    // Reads and clears the flag in one step, before RefreshTabs draws the marks, so the tab being
    // looked at shows none.
    const bool hasNews = std::exchange(Main::player()->*tab.isUnseen, false);
    // The exchange stands first so that it runs whatever the other conditions say. After OnEnable
    // the shown sub-tab is -1, so opening sub-tab 2 starts at the top; a refresh after a claim in
    // the same sub-tab finds 2 again and keeps the position, unless the previous list was empty or
    // there is news.
    const bool reset = std::exchange(m_shownSubTab, m_subTab) != m_subTab || m_inventorybox.empty() || hasNews;
    const auto subTab = static_cast<AttackHistoryWinController::INVENTORY_SUB_TABS>(m_subTab);
    Main::pm()->SetLastInventorySubTabSeenTime(AttackHistoryWinController::GetSubTabName(subTab), Main::getTime());
    if (hasNews) Main::SavePlayerModel();
    m_inventorybox = InventoryItem::Sorted(m_subTab);
    RefreshTabs();
    ShowRows(m_inventorybox.size(), reset,
             MiscMessageMgr::GetWithLoc("inventory_empty", MiscMessageMgr::GetWithLoc(tab.caption)));
}

void InventoryPage::RefreshTabs() {
    Player& player = *Main::player();
    player.SetInventoryBadge(static_cast<int32_t>(player.GetInventory().size()));
    for (int32_t i = 0; i < std::ssize(INVENTORY_SUB_TAB_ROWS); ++i) {
        engine::Button& tab = *m_tabs[static_cast<size_t>(i)];
        // Counts over the whole inventory for each tab, not over the list of the open one, so all
        // the numbers stay right after a claim.
        const auto count = std::ranges::count(player.GetInventory(), i, &InventoryItem::SubTabOf);
        bool& isUnseen = player.*INVENTORY_SUB_TAB_ROWS[i].isUnseen;
        // A tab that has run empty loses its mark, even if the player never opened it.
        if (count == 0) isUnseen = false;
        tab.SetNormalSprite(i == m_subTab ? "card_selected" : "card");
        LabelOfTab(tab, "amountLabel").SetText(NumericFormatter::ToDelimitedString(static_cast<int64_t>(count)));
        tab.Object().FindDescendant("unreadMark")->SetActive(isUnseen);
    }
}

}  // namespace game
