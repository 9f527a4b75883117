/*
 * Runs the window that holds the two battle logs, the inbox, the inventory and the recruits page.
 * Show and OpenTab set m_tab and call UpdateUI, which switches the containers and, on a battle
 * tab, passes on to UpdateBattleLog and ShowBattleLog. That last method fills m_historyData, and
 * the scroller's cell callback hands its records to the rows. If the history is dirty, the cached
 * records are shown first and again when the server request completes. m_logRequest allows one
 * such request at a time and also holds back the text for an empty log.
 */
#include "battle/replay/windows/AttackHistoryWinController.h"

#include <fmt/format.h>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainHome.h"
#include "battle/replay/windows/AttackHistorySlotController.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/windows/BattleUI.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "liveops/inbox/windows/InboxPages.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/museum/ArtifactCrafting.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/StoreEvents.h"
#include "social/leagues/Recruits.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/RecyclingGrid.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

using HistoryTab = AttackHistoryWinController::Tab;

// Ties a tab to the name of its button object, the id reported to analytics and the entry for the
// event history.
struct HistoryTabRow {
    HistoryTab tab;
    const char *button, *id, *event;
};
// Init and UpdateUI both walk this table, so a new tab needs a row here. The click callbacks keep
// references to the rows, which is why the table must have static storage.
constexpr HistoryTabRow HISTORY_TABS[] = {
    {HistoryTab::Defense, "defenseTab", "defense_log", "defense_tab_pressed"},
    {HistoryTab::Attack, "attackTab", "attack_log", "attack_tab_pressed"},
    {HistoryTab::Inbox, "inboxTab", "inbox_log", "inbox_tab_pressed"},
    {HistoryTab::Inventory, "inventoryTab", "inventory_log", "inventory_tab_pressed"},
    {HistoryTab::Recruits, "recruitTab", "recruit_log", "alliance_recruit_tab_pressed"},
};

// A count of 0 hides the mark.
void ShowHistoryMark(engine::SceneObject& mark, int32_t count) {
    mark.SetActive(count > 0);
    mark.GetComponentInChildren<engine::Label>(true)->SetText(std::to_string(count));
}

}  // namespace

struct AttackHistoryWinController::Lists {
    InfiniteScrollingGridHelper battleHistoryInfScroller;
    std::vector<std::shared_ptr<AttackHistoryData>> m_historyData;
};

AttackHistoryWinController::AttackHistoryWinController() : m_lists(std::make_unique<Lists>()) {}
// Defined here, where Lists is complete; unique_ptr can't delete an incomplete type, which is what
// the header's users see.
AttackHistoryWinController::~AttackHistoryWinController() = default;

void AttackHistoryWinController::Init() {
    constexpr int BUFFERED_ROWS = 5;
    WindowController::Init();
    for (const HistoryTabRow& row : HISTORY_TABS) {
        Util::SetOnClick(Object().FindDescendant(row.button), engine::Callback<>(this, [this, &row] {
                             DBG::AddEventHistory(row.event);
                             OpenTab(row.tab);
                             Analytics::GetEvent<DialogEvent>(&Object()).ChangeTab(row.id);
                         }));
    }
    // Set before the scroller's Init, so that it is in place for the first cells. Indexes start at
    // 0, so index 0 is named "battle1". at() throws if the cell count ever exceeds m_historyData,
    // so the two must change together.
    m_lists->battleHistoryInfScroller.OnCellActivated = [this](int index, engine::SceneObject& row) {
        using enum AttackHistorySlotController::Log;
        row.SetName("battle" + std::to_string(index + 1));
        row.GetComponent<AttackHistorySlotController>()->init(m_lists->m_historyData.at(static_cast<size_t>(index)),
                                                              m_tab == Tab::Defense ? Defense : Attack);
    };
    m_lists->battleHistoryInfScroller.Init(*battleHistoryContainer, *attackHistorySlot, BUFFERED_ROWS, 0,
                                           "battleHistory");
}

// News comes first: mail, then attacks on the city. A player who can't fight others yet has only the inbox.
void AttackHistoryWinController::Show(std::optional<Tab> tab) {
    WinMgr::SetActiveAnimated(&Object(), true);
    GameInputArbitrator::OnOpenWindow();
    PlayerModel& player = *Main::pm();
    if (player.GetLifetimeQuestStat(TagEnum::inbox_open) == 0) player.UpdateLifetimeQuestStat(TagEnum::inbox_open, 1);
    // A tab given by the caller wins over news. With 3 unread mails and 2 unseen attacks the inbox
    // opens; with neither, m_tab keeps its last value.
    if (tab)
        m_tab = *tab;
    else if (Main::player()->unseenMailCount > 0 || player.GetAge() < BattleMatchmaker::FIRST_AGE)
        m_tab = Tab::Inbox;
    else if (player.GetUnseenDefenseHistories() > 0)
        m_tab = Tab::Defense;
    UpdateUI(true);
}

bool AttackHistoryWinController::IsClaimingAnotherToken() {
    return ArtifactCrafting::IsInFlight();
}

// Meant as a guard at the top of an action: the caller returns on true, and the player has then
// already been told to wait.
bool AttackHistoryWinController::RefuseWhileClaiming() {
    if (IsClaimingAnotherToken()) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    return IsClaimingAnotherToken();
}

void AttackHistoryWinController::Close() {
    if (RefuseWhileClaiming()) return;
    DBG::AddEventHistory("attack_history_close");
    WinMgr::HideAttackHistoryWin();
}

void AttackHistoryWinController::OnDisable() {
    WindowController::OnDisable();
    // A log request may still be running when the window goes away, and its animation must not
    // stay behind. The hold remains until the completion releases it, so reopening meanwhile
    // starts no second request.
    if (m_logRequest.IsHeld()) WinMgr::HideSavingAnimation();
}

void AttackHistoryWinController::OpenTab(Tab tab) {
    // exchange stores the new tab and returns the old one. A tap on the tab already open thus
    // passes false and keeps the scroll position, while a change passes true.
    UpdateUI(std::exchange(m_tab, tab) != tab);
}

void AttackHistoryWinController::UpdateUI(bool resetToOrigin) {
    for (const HistoryTabRow& row : HISTORY_TABS)
        Object()
            .FindDescendant(row.button)
            ->GetComponent<engine::Button>()
            ->SetNormalSprite(row.tab == m_tab ? "tab_active" : "tab");
    battleHistoryContainer->SetActive(ShowsBattles());
    inboxContainer->SetActive(m_tab == Tab::Inbox);
    inventoryContainer->SetActive(m_tab == Tab::Inventory);
    recruitTab->SetActive(GlobalVars::EnableRecruitFriend());
    recruitContainer->Object().SetActive(m_tab == Tab::Recruits);
    if (m_tab == Tab::Recruits) {
        recruitContainer->UpdateUI();
        Analytics::GetEvent<MultiwinEvent>().Open(MultiwinEvent::TabGroup::recruit, MultiwinEvent::Source::inbox,
                                                  "recruit", "");
    }
    Util::SetActive(UTCLabel, m_tab == Tab::Inbox || m_tab == Tab::Inventory);
    !ShowsBattles() ? Explain(nullptr) : UpdateBattleLog(resetToOrigin);
    // Saved after UpdateBattleLog has cleared the unseen counters, so the cleared state is what
    // gets stored. The marks come last for the same reason: they read those counters.
    Main::SavePlayerModel();
    UpdateNotifs();
}

void AttackHistoryWinController::Explain(const char* textId) {
    reqLabel->SetText(textId ? MiscMessageMgr::GetWithLoc(textId) : std::string());
}

void AttackHistoryWinController::UpdateBattleLog(bool resetToOrigin) {
    PlayerModel& player = *Main::pm();
    if (m_tab == Tab::Defense) {
        player.ClearUnseenDefenseHistories();
        player.ResetDefenseCount();
    } else {
        player.ClearUnseenAttackHistories();
    }
    // Must precede ShowBattleLog, which looks at the held request to avoid saying that there were
    // no battles while the log is still loading.
    if (Main::IsAttackHistoryDirty()) ReloadAttackLog();
    ShowBattleLog(resetToOrigin);
}

void AttackHistoryWinController::ShowBattleLog(bool resetToOrigin) {
    const bool isDefense = m_tab == Tab::Defense, isLocked = Main::pm()->GetAge() < BattleMatchmaker::FIRST_AGE;
    auto& records = m_lists->m_historyData;
    records = isDefense ? Main::getPlayerDefenseHistory() : Main::getPlayerAttackHistory();
    // Empties the window's own list, not the player's history; below the first age the log gives
    // the requirement instead.
    if (isLocked) records.clear();
    // The records are replaced before the scroller learns their number, because updating it may
    // ask for cells by index.
    m_lists->battleHistoryInfScroller.SetNumTotalCells(static_cast<int>(records.size()));
    m_lists->battleHistoryInfScroller.Update(resetToOrigin);
    // The age requirement comes first. Records on show or a request under way need no text;
    // otherwise each log has its own message for being empty.
    Explain(isLocked                                    ? "attack_history_req_label"
            : !records.empty() || m_logRequest.IsHeld() ? nullptr
            : isDefense                                 ? "attack_history_no_defense"
                                                        : "attack_history_no_attack");
}

// The completion also comes after a failure; the logs then stay as they were.
void AttackHistoryWinController::ReloadAttackLog() {
    if (!m_logRequest.TryHold()) return;
    WinMgr::ShowSavingAnimation();
    Main::LoadAttackAndDefenseHistory([self = engine::Ref(this)] {
        // Hidden before the check on self, so the animation ends even if the window no longer
        // exists. The release must come before ShowBattleLog, or an empty log would still count as
        // loading and show no text.
        WinMgr::HideSavingAnimation();
        if (!self) return;
        self->m_logRequest.Release();
        // The player may have changed tabs during the request; ShowBattleLog reads m_tab anew, and
        // other tabs are left alone.
        if (self->IsShown() && self->ShowsBattles()) self->ShowBattleLog(true);
    });
}

void AttackHistoryWinController::SetInventoryCategory(INVENTORY_SUB_TABS subTab) {
    // The page gets its category before the tab opens, so it doesn't appear with the previous one.
    inventoryContainer->GetComponent<InventoryPage>()->SetInventoryCategory(static_cast<int32_t>(subTab));
    OpenTab(Tab::Inventory);
}

void AttackHistoryWinController::CancelClaims() {
    InventoryItem::CancelPlacing();
}

void AttackHistoryWinController::UpdateNotifs() {
    constexpr int32_t MOST_ITEMS_SHOWN = 99;
    // The number stops at 99: 140 items show as 99.
    ShowHistoryMark(*inventoryNotifPanel, std::min(Main::player()->inventoryCount, MOST_ITEMS_SHOWN));
    ShowHistoryMark(*recruitNotifPanel, Recruits::CanShowRecruitNotifPip() ? 1 : 0);
    ShowHistoryMark(*defenseNotifPanel, Main::pm()->GetUnseenDefenseHistories());
    // With the inbox open its mark is hidden, whatever the unseen count.
    ShowHistoryMark(*inboxNotifPanel, m_tab == Tab::Inbox ? 0 : Main::player()->unseenMailCount);
}

void AttackHistoryWinController::HandleChatStatusChange() {
    m_lists->battleHistoryInfScroller.CallOnAll(
        [](engine::SceneObject& row) { row.GetComponent<AttackHistorySlotController>()->HandleChatStatusChange(); });
}

void AttackHistoryWinController::SetInboxDirty() {
    InboxPage::SetDirty();
    // Looks the window up without loading it. The flag puts the work off to the next FixedUpdate,
    // so several changes in between cost one refresh.
    if (AttackHistoryWinController* window = WinMgr::attackHistoryWin(Load::Never)) window->m_mailDirty = true;
}

void AttackHistoryWinController::FixedUpdate() {
    if (std::exchange(m_mailDirty, false)) UpdateNotifs();
    // The clock isn't needed on the battle tabs, where UpdateUI hides its label.
    if (ShowsBattles()) return;
    const int64_t seconds = engine::RoundDown<int64_t>(Main::getUnwarpedTime());
    // Whole days drop out through the remainders: 93784 seconds is 26 hours, 3 minutes and 4
    // seconds, shown as 02:03:04.
    UTCLabel->SetText(fmt::format("[time]{}{:02}:{:02}:{:02}", MiscMessageMgr::GetWithLoc("inventory_utc_time"),
                                  seconds / 3600 % 24, seconds / 60 % 60, seconds % 60));
}

// Show comes first and opens the inventory; SetInventoryCategory then finds that tab already open
// and refreshes without a scroll reset. The cast doesn't check category, so it must be the number
// of an INVENTORY_SUB_TABS value.
void WinMgr::ShowInventoryWin(int32_t category) {
    AttackHistoryWinController* window = attackHistoryWin();
    if (!window) return;
    window->Show(AttackHistoryWinController::Tab::Inventory);
    window->SetInventoryCategory(static_cast<AttackHistoryWinController::INVENTORY_SUB_TABS>(category));
}

REGISTER_WINDOW(AttackHistoryWinController);

}  // namespace game
