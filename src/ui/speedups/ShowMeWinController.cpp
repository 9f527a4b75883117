/*
 * Runs the window with the tabs for discounts, advice and running jobs. Show and a tap on a tab go
 * through SelectTab to Fill, which has BuildList load the list of that tab and empties the other
 * two, and then starts the scroller, whose cells come back to FillRow. m_tab remembers what is
 * filled, so that tapping the same tab again does nothing. FixedUpdate keeps the jobs' times
 * current and fills the list again when one has ended.
 */
#include "ui/speedups/ShowMeWinController.h"

#include "config/settings/CitySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Callback.h"
#include "engine/SceneObject.h"
#include "engine/ui/Widgets.h"
#include "liveops/offers/ConfigEventConfig.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WinMgrOpenings.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/ShowMeSlotController.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

// What differs between the tabs. The members are pointers to members, so one constant table serves
// any window object and is applied with this->*.
struct ShowMeTab {
    ShowMeWinController::Part ShowMeWinController::*button, ShowMeWinController::*marker;
    const char *history, *titleId, *noneId, *listName;
};
// In the order of ShowMeWinController::Tab.
constexpr ShowMeTab SHOW_ME_TABS[] = {
    {&ShowMeWinController::discountTab, &ShowMeWinController::discountTabActive, "discounts_tab_pressed",
     "show_me_discount_title", "misc_info_win_none_discounts", "showme"},
    {&ShowMeWinController::advisorTab, &ShowMeWinController::advisorTabActive, "advisor_tab_pressed",
     "advisor_recommended_upgrades", "misc_info_win_none_advisor", "advisor"},
    {&ShowMeWinController::speedUpTab, &ShowMeWinController::speedUpActive, "speed_ups_tab_pressed",
     "misc_info_win_speed_ups_title", "misc_info_win_none_speed_ups", "speedup"},
};

}  // namespace

void ShowMeWinController::Init() {
    WindowController::Init();
    Util::SetOnClick(closeButton, engine::Bind<&ShowMeWinController::OnCloseButton>(this));
    for (const Tab tab : {Tab::Discount, Tab::Advisor, Tab::SpeedUp}) {
        const ShowMeTab& known = SHOW_ME_TABS[static_cast<size_t>(tab)];
        // The action keeps the tab by value, because the loop variable is gone by the time of a
        // tap.
        Util::OnTap(this->*known.button, known.history, [this, tab] { SelectTab(tab); });
    }
}

void ShowMeWinController::OnDisable() {
    WindowController::OnDisable();
    // Without this, opening the window again on the same tab would count as no change in SelectTab
    // and leave the old list.
    m_tab.reset();
}

// Unlike the back key, the button returns to the promotion that opened the window.
void ShowMeWinController::OnCloseButton() {
    Analytics::GetEvent<PopupEvent>(this).Close();
    WinMgr::HideShowMeWin();
    // The hash is the one given to the last Show. It is empty when no promotion led here, and then
    // closing is all that happens.
    if (!m_promoHash.empty()) WinMgr::ShowPromoWin({.displayPromoHash = m_promoHash, .shouldSendAnalytics = true});
}

void ShowMeWinController::Show(Tab tab, std::string promoHash) {
    m_promoHash = std::move(promoHash);
    // The label is only dimmed. The tab can still be tapped, and SelectTab then tells the player
    // that an archive is needed.
    speedUpLabel->SetAlpha(Util::HasActiveArchive() ? 1 : 0.4f);
    SelectTab(tab);
}

void ShowMeWinController::SelectTab(Tab tab) {
    if (tab == Tab::SpeedUp && !Util::HasActiveArchive())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_no_archive"));
    // An empty m_tab differs from every tab, so the first selection after opening always fills.
    if (m_tab != tab) Fill(tab);
}

// Assigns all three lists on each call, so that at most one has entries. FillRow and the loop over
// jobs in FixedUpdate rely on that. With the advisor disabled its tab is simply empty.
int ShowMeWinController::BuildList(Tab tab) {
    m_discountItems = tab == Tab::Discount ? ConfigEventConfig::GetShowMeTargets() : std::vector<ShowMeItem>();
    m_speedableItems = tab == Tab::SpeedUp ? SpeedableTarget::GetRunningJobs() : SpeedableTarget::List();
    m_advisorItems = tab == Tab::Advisor && GlobalVars::AdvisorEnabled ? AdvisorModel::GetElementsToBeShown()
                                                                       : std::vector<AdvisorElement>();
    return static_cast<int>(m_discountItems.size() + m_advisorItems.size() + m_speedableItems.size());
}

// Fills without comparing to the current tab, which is why UpdateSpeedUp can use it to rebuild the
// tab that already shows.
void ShowMeWinController::Fill(Tab tab) {
    constexpr int VISIBLE_ROWS = 3, BUFFERED_ROWS = 5;
    const ShowMeTab& shown = SHOW_ME_TABS[static_cast<size_t>(tab)];
    m_tab = tab;
    SetTitle(MiscMessageMgr::GetWithLoc(shown.titleId));
    for (const ShowMeTab& other : SHOW_ME_TABS) (this->*other.marker)->SetActive(&other == &shown);

    // The scroller is reset before the lists change, because its callback looks up rows in them by
    // index.
    m_infScroller.Reset();
    const int count = BuildList(tab);
    noSlotsLabel->SetText(MiscMessageMgr::GetWithLoc(shown.noneId));
    noSlotsLabel->Object().SetActive(count == 0);
    // Three rows fit, so the bar appears from the fourth.
    scrollBar->SetActive(count > VISIBLE_ROWS);
    if (count == 0) return;
    // Set before Init, so that the callback is in place when the first cells are activated.
    m_infScroller.OnCellActivated = [this](int index, engine::SceneObject& cell) {
        FillRow(index, *cell.GetComponent<ShowMeSlotController>());
    };
    m_infScroller.Init(*scrollView, *buildingSlot, BUFFERED_ROWS, count, shown.listName);
}

// Only one list has entries, so the index needs no offset: with 4 jobs, index 2 fails against the
// two empty lists and reaches the third job. An index past the end hides the row.
void ShowMeWinController::FillRow(int index, ShowMeSlotController& row) {
    const auto at = static_cast<size_t>(index);
    if (at < m_discountItems.size())
        row.InitShowMe(m_discountItems[at]);
    else if (at < m_advisorItems.size())
        row.InitAdvisor(m_advisorItems[at]);
    else if (at < m_speedableItems.size())
        row.InitSpeedUp(m_speedableItems[at]);
    else
        row.Object().SetActive(false);
}

void ShowMeWinController::UpdateUI(bool resetToOrigin) {
    if (m_infScroller.Initialized()) m_infScroller.Update(resetToOrigin);
}

void ShowMeWinController::UpdateSpeedUp() {
    if (m_tab == Tab::SpeedUp) Fill(Tab::SpeedUp);
}

// The window watches all jobs, also those whose rows are out of view. A job without time left isn't listed again.
void ShowMeWinController::FixedUpdate() {
    bool hasEnded = false;
    for (const auto& job : m_speedableItems) {
        job->SetTime();
        hasEnded |= job->GetTimeLeft() <= 0;
    }
    // The rebuild waits until the loop is over, because Fill replaces the list that the loop walks
    // through. On the other tabs that list is empty and nothing happens here.
    if (hasEnded) UpdateSpeedUp();
}

// Does nothing unless the window is open, so callers needn't check first.
void WinMgr::UpdateShowMeSpeedUp() {
    if (ShowMeWinController* window = IfOpen(showMeWin(Load::Never))) window->UpdateSpeedUp();
}

REGISTER_WINDOW(ShowMeWinController);

}  // namespace game
