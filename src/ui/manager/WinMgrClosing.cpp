/*
 * Closes windows, singly or in groups, and resets the screen for a new login. The rows of
 * Hiding.inc are read twice here: once into CLOSE_STEPS, which the group operations walk in order,
 * and once into the definitions of the single operations. CloseUIsAndBattleScreen builds on
 * CloseUIs, and that on CloseShared. Each of them holds back the HUD's waiting actions, through a
 * counter in the shared state, until the outermost has finished.
 */
#include "ui/manager/WinMgrClosing.h"

#include "app/Main.h"
#include "app/loading/LoadingGlobeWinController.h"
#include "app/loading/WinMgrLoading.h"
#include "app/simulation/MainLoops.h"
#include "config/settings/GlobalVars.h"
#include "engine/ui/Label.h"
#include "liveops/rails/windows/TalkingHeadsController.h"
#include "liveops/store/windows/VIPWinController.h"
#include "services/analytics/events/StoreEvents.h"
#include "services/platform/windows/AccountLoginView.h"
#include "services/settings/windows/SettingsWinController.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrState.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/MarketWinController.h"

// Closes one window, or all that another screen can't use.
namespace game::WinMgr {
namespace {

// When a group operation takes a step. CloseShared handles the first three and CloseUIs adds ALL.
// Neither loop matches ALONE, so such a window stays open until its own operation is called.
enum class CloseWhen : uint8_t { ALWAYS, IN_WAR, IN_CAMPAIGN, ALL, ALONE };
// Bits that can be combined: CITY | LABEL is 3 and does both.
enum AfterHiding : uint8_t { NO_CITY = 0, CITY = 1, LABEL = 2 };

struct CloseStep {
    CloseWhen when;
    void (*run)(bool unselect);
};

void HideWindow(WindowId id, int after) {
    // Comes before the check for loading, so the city is drawn again even if the window was never
    // loaded.
    if (after & CITY) Main::SetMainCameraRender(true);
    if (!IsLoaded(id)) return;
    Hide(id);
    if (after & LABEL) RefreshSelectedLabel();
}

// The order of the rows is the order of closing. The operations are called by name, and unselect
// is in scope for the arguments of a STEP row, which is how it reaches operations that take it.
constexpr CloseStep CLOSE_STEPS[] = {
#define HIDE(when, operation, window, after) {CloseWhen::when, [](bool) { operation(); }},
#define STEP(when, operation, ...) {CloseWhen::when, []([[maybe_unused]] bool unselect) { operation(__VA_ARGS__); }},
#include "ui/manager/Hiding.inc"
};

// Delays the actions that wait for the HUD until all windows have closed. They may open windows, which would otherwise
// be closed too.
class MainHudHold {
  public:
    // A count and not a flag, because holds nest: CloseUIsAndBattleScreen makes it 1, CloseUIs 2
    // and CloseShared 3.
    MainHudHold() { ++State().mainHudHolds; }
    ~MainHudHold() {
        // Goes down before the actions are tried, so that the outermost hold no longer counts
        // itself.
        --State().mainHudHolds;
        RunMainHudActions();
    }
    MainHudHold(const MainHudHold&) = delete;
};

void CloseAllPopups(std::initializer_list<PopupWinController*> windows) {
    for (PopupWinController* window : windows)
        if (window) window->CloseAll();
}

}  // namespace

// The second reading defines one function for each HIDE row. STEP rows expand to nothing, as their
// operations are written by hand.
#define HIDE(when, operation, window, after) \
    void operation() {                       \
        HideWindow(WindowId::window, after); \
    }
#define STEP(when, operation, ...)
#include "ui/manager/Hiding.inc"

namespace {

// With kept.war set, the IN_WAR steps are skipped while ALWAYS and IN_CAMPAIGN still run. ALL
// steps are left to CloseUIs.
void CloseShared(bool unselect, KeptWindows kept) {
    const MainHudHold hold;
    for (const CloseStep& step : CLOSE_STEPS) {
        const bool isDue = step.when == CloseWhen::ALWAYS || (step.when == CloseWhen::IN_WAR && !kept.war) ||
                           (step.when == CloseWhen::IN_CAMPAIGN && !kept.campaign);
        if (isDue) step.run(unselect);
    }
}

}  // namespace

void SharedCloseUIs(bool unselect) {
    CloseShared(unselect, {});
}

void CloseUIs() {
    CloseUIs({});
}

void CloseUIs(KeptWindows kept) {
    const MainHudHold hold;
    CloseShared(true, kept);
    for (const CloseStep& step : CLOSE_STEPS)
        if (step.when == CloseWhen::ALL) step.run(true);
}

void CloseUIsAndBattleScreen() {
    const MainHudHold hold;
    HideBattleWin();
    HideReplayHud();
    Hide(WindowId::sendingBattleResultsWin);
    CloseUIs();
}

// Besides keeping the selection, this leaves the windows marked ALL open, since it doesn't go
// through CloseUIs.
void CloseUIsWithoutUnselect() {
    SharedCloseUIs(false);
}

void HidePopupWins() {
    if (GlobalVars::isInWorldInitialization) return;
    CloseAllPopups(
        {okCloseWin(Load::Never), okCancelWin(Load::Never), confirmWin(Load::Never), okPurchaseWin(Load::Never)});
}

// Unlike HidePopupWins, this leaves confirmWin alone and also works during the world's
// initialization.
void HidePopups() {
    CloseAllPopups({okCancelWin(Load::Never), okCloseWin(Load::Never), okPurchaseWin(Load::Never)});
}

void HideMarketAndCancelPurchases(bool unselect) {
    MarketWinController* market = marketWin(Load::Never);
    if (!market) return;
    Hide(WindowId::marketWin);
    market->itemPurchaser().CancelPurchase(unselect);
}

// The flag is cleared even if the window isn't loaded. The camera is then left as it is, unlike in
// a plain HideWindow with CITY.
void HideAttackHistoryWin() {
    State().isAttackHistoryShown = false;
    if (IsLoaded(WindowId::attackHistoryWin)) HideWindow(WindowId::attackHistoryWin, CITY);
}

void CloseInventoryWin() {
    if (HudWinController* hud = hudWin(Load::Never)) hud->CloseInventoryWin();
}

void HideBattleWin() {
    if (!IsActive(WindowId::battleWin)) return;
    HidePopups();
    Hide(WindowId::battleWin);
}

void HideReplayHud() {
    Hide(WindowId::replayHud);
}

// Reports which tab was open, and so has to read it before the window is hidden. The check at the
// top keeps a closed window from being reported again.
void HideVipWin() {
    if (!IsActive(WindowId::vipWin)) return;
    Analytics::GetEvent<VipEvent>().CloseWindow(vipWin()->storeContainer->IsActiveSelf() ? VipEvent::TabGroup::STORE
                                                                                         : VipEvent::TabGroup::MAIN);
    Hide(WindowId::vipWin);
}

void HideTalkingHeadsWins() {
    for (auto window : {talkingHeadsWin, talkingHeadsFlipWin, talkingHeadsHelmetWin, talkingHeadsHelmetFlipWin}) {
        TalkingHeadsController* speaker = window(Load::Never);
        if (!speaker) continue;
        speaker->Hide();
        speaker->HideContinueButton();
    }
}

// Brings up the loading screens first, then puts back the state of the last session. The globe is
// looked up only after it was activated and may still be null.
void OnSoftReset() {
    constexpr float SOFT_RESET_ESTIMATE = 10;
    RegisterLoadingBar(SOFT_RESET_ESTIMATE);
    SetLoadingWinActiveGameStart(true);
    SetLoadingGlobeWinActive(true);
    WinMgrState& state = State();
    state.m_initialLogin = true;  // one follows
    state.m_promptedFinishWorkerPopupCounter = 0;
    LoadingGlobeWinController* globe = loadinGlobeWin(Load::Never);
    if (globe) globe->SetInitialLoad();
    if (SettingsWinController* settings = settingsWin(Load::Never)) settings->OnSoftReset();
    if (globe) globe->OnSoftReset();
    state.m_allianceLevelUp = 0;
    state.m_showAllianceLevelUp = false;
    HideAfkWin();
    HideInputPopup();
    AccountLoginView::GiveUp();
}

}  // namespace game::WinMgr
