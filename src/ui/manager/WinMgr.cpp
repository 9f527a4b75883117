/*
 * Shows and hides windows and answers which of them are open, on top of one shared WinMgrState.
 * Opening and closing run through SetActiveAnimated, which first clears the goals out of the way
 * of a new window and, after a closing, tries the actions that wait for the main HUD. Those run
 * only when nothing counts as open and the player is peacefully at home. SetUIRoot also creates
 * the component that passes the back and Enter keys on each frame.
 */
#include "ui/manager/WinMgr.h"

#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/UtilPlatform.h"
#include "core/log/DBG.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/TouchArea.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/quests/windows/AchieveGoalsWinController.h"
#include "player/PlayerModel.h"
#include "services/devtools/DebugMessage.h"
#include "services/settings/windows/SettingsWinController.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrState.h"
#include "ui/popups/ToasterMessage.h"
#include "ui/popups/WinMgrPopups.h"

namespace game::WinMgr {
namespace {

// Handles the back key and the Enter key each frame.
class WinMgrFrames final : public engine::Component {
  public:
    void Update(float) override {
        if (engine::Input::Current().BackPressed()) OnBackKey();
        if (engine::Input::Current().WasPressed(engine::Key::Enter)) OnEnterKey();
    }
};

// The action of a window's close button.
struct CloseByButton {
    // A reference and not a plain pointer, because the button's callback may outlive the window.
    // It is empty once the window is destroyed, and SetActiveAnimated ignores null.
    engine::Ref<engine::SceneObject> window;
    Action onClose;

    // The window is hidden first, so waiting main HUD actions may run before onClose does.
    void operator()() const {
        SetActiveAnimated(window.Get(), false);
        Main::SetMainCameraRender(true);
        if (onClose) onClose();
    }
};

// The message itself is for developers: it may contain confidential details.
void ShowSevereError(const std::string& message) {
    Popup(Util::IsShipBuild() ? MiscMessageMgr::GetWithLoc("error_general") : message);
}

// Closes the goals when another window opens, as soon as their panels have finished their animations.
void CloseGoalsFor(const engine::SceneObject& window) {
    AchieveGoalsWinController* goals = achieveGoalsWin(Load::Never);
    // The goals must not close themselves when they are the window being opened.
    if (!goals || &goals->Object() == &window || !goals->IsShown()) return;
    if (&window == GetWindow(WindowId::DownloadBundleWin)) return;  // a small banner
    // The quest panel is asked before the achievement panel. A panel that can't close yet only
    // gets a request, and the goals stay active for now. During the tutorial the achievement panel
    // gets the request even if it could close.
    if (!goals->questWin().CanClose()) return goals->questWin().RequestClose();
    if (!goals->achievementWin().CanClose() || (Main::pm() && Main::pm()->IsInFTUE()))
        return goals->achievementWin().RequestClose();
    SetActiveAnimated(&goals->Object(), false);
}

// The daily offer closes in its own way.
bool CloseAsDailyPopup(const engine::SceneObject& window) {
    // True means that the offer has dealt with its closing, so the caller must leave the window's
    // active flag alone.
    PromoWinController* promo = promoWin(Load::Never);
    if (!promo || &promo->Object() != &window || !promo->isOpenAsDailyPopup) return false;
    return promo->OnCloseDailyPopup();
}

}  // namespace

WinMgrState& State() {
    static WinMgrState state;
    return state;
}

void ResetState() {
    State() = {};
}

void SetUIRoot(engine::SceneObject& root, engine::SceneObject& safeRoot) {
    WinMgrState& state = State();
    // The same root may be set again, for instance with another safe root. A second WinMgrFrames
    // beside the first would handle each key press twice.
    const bool isNew = state.UIRoot != &root;
    state.UIRoot = &root;
    state.SafeUIRoot = &safeRoot;
    if (isNew) engine::SceneObject::Create("WinMgr")->AddComponent<WinMgrFrames>();
}

void Init() {
    // GetWindow loads nothing by default, so only windows that already exist are hidden. They are
    // switched off directly, which keeps waiting main HUD actions from running during the start.
    for (WindowId label : {WindowId::globalMessageWin, WindowId::globalToasterMessageWin, WindowId::debugMessageWin}) {
        if (engine::SceneObject* window = GetWindow(label)) window->SetActive(false);
    }
    ToasterMessage::Reset();  // a hidden toast never ends its animation
    State().m_showAddButtons = true;
    DBG::SetErrorDisplay(DebugMessage::AddError);
    DBG::SetSevereDisplay(ShowSevereError);
}

void Reset() {
    State().isChatShown = false;
}

void RecordInitialLogin() {
    // The flag is lowered, not raised: after this call IsInitialLogin returns false.
    State().m_initialLogin = false;
}

bool IsInitialLogin() {
    return State().m_initialLogin;
}

bool IsActive(WindowId id) {
    return IsWindowObjectActive(GetWindow(id));
}

bool IsWindowObjectActive(const engine::SceneObject* window) {
    // Null counts as not active, which is how IsActive answers for a window that was never loaded.
    return window && window->IsActiveSelf();
}

bool Show(WindowId id) {
    engine::SceneObject* window = GetWindow(id, Load::IfNeeded);
    SetActiveAnimated(window, true);
    return window != nullptr;
}

void Hide(WindowId id) {
    if (engine::SceneObject* window = GetWindow(id)) SetActiveAnimated(window, false);
}

// With null, nothing happens and onFinished is not called. Otherwise onFinished runs before this
// returns, and before the main HUD actions. It is left out when the daily offer closes in its own
// way, but the main HUD actions are tried after that closing too.
void SetActiveAnimated(engine::SceneObject* window, bool active, const Action& onFinished) {
    if (!window) return;
    if (active) CloseGoalsFor(*window);
    if (active || !CloseAsDailyPopup(*window)) {
        window->SetActive(active);
        if (onFinished) onFinished();
    }
    if (!active) RunMainHudActions();
}

// Only queues the action, even if the player is at home already; it waits for the next
// RunMainHudActions. A repeated action keeps its earlier place.
void OnShowMainHud(engine::Callback<> action) {
    auto& waiting = State().onShowMainHudHandlers;
    if (std::find(waiting.begin(), waiting.end(), action) == waiting.end()) waiting.push_back(std::move(action));
}

// An action may add another one: it runs as well.
void RunMainHudActions() {
    WinMgrState& state = State();
    const bool isLeaving = GlobalVars::inFindingNextMatch || GlobalVars::inStartPlayerAttack;
    if (state.mainHudHolds > 0 || IsAnyWindowActive() || !Main::IsAtPeacefulHome() || isLeaving ||
        GlobalVars::isInWorldInitialization)
        return;
    while (!state.onShowMainHudHandlers.empty()) {
        // Taken out of the queue before it runs. An action that closes a window gets back into
        // this function, and would be started again if it were still at the front.
        const engine::Callback<> action = std::move(state.onShowMainHudHandlers.front());
        state.onShowMainHudHandlers.pop_front();
        action();
    }
}

void ModalInitHelper(engine::SceneObject& window, engine::SceneObject* closeButton, Action onClose) {
    WireUpCloseButton(window, closeButton, std::move(onClose));
    BlockInput(window);
}

void WireUpCloseButton(engine::SceneObject& window, engine::SceneObject* closeButton, Action onClose) {
    if (closeButton)
        engine::TouchEvents::Of(*closeButton)
            .AddOnClick(engine::Callback<>(CloseByButton{&window, std::move(onClose)}));
}

// The whole screen, wherever the window itself stands and however the screen's shape changes later. What lies in the
// window is above and still gets its touches.
void BlockInput(engine::SceneObject& window) {
    constexpr float REACH = 100'000;
    // The rectangle is a corner and a size: it starts at -100,000 and is 200,000 wide and high, so
    // it reaches 100,000 to each side of the window's origin.
    window.GetOrAddComponent<engine::TouchArea>()->ownRect = {-REACH, -REACH, 2 * REACH, 2 * REACH};
}

bool IsAnyWindowActive() {
    const WinMgrState& state = State();
    if (state.isAttackHistoryShown || state.m_inWorldWar || IsPopupUp()) return true;
    // The settings window can be active without showing its panel, so the panel is asked as well.
    // Testing IsActive first keeps this question from loading the window.
    if (IsActive(WindowId::settingsWin) && settingsWin()->IsPanelShown()) return true;
    for (int i = 0; i < WINDOW_COUNT; ++i) {
        if (CountsAsOpen(static_cast<WindowId>(i))) return true;
    }
    return false;
}

bool IsPopupUp() {
    for (WindowId id : {WindowId::okCancelWin, WindowId::okCloseWin, WindowId::confirmWin, WindowId::accountSyncWin,
                        WindowId::okPurchaseWin, WindowId::okCancelToggleWin}) {
        const engine::SceneObject* window = GetWindow(id);
        // Unlike IsWindowObjectActive, this doesn't read just the object's own flag.
        if (window && window->IsActive()) return true;
    }
    return false;
}

bool DoesExist_Hudwin() {
    if (IsLoaded(WindowId::hudWin)) return true;
    DBG::Log("HudWin is NULL. We don't expect it to be.", DBG::WARN);
    return false;
}

void PrepareHud() {
    // Called only for its effect: the accessor loads the HUD if needed, without showing it.
    hudWin();
}

void SetLowerHUDActive(bool on) {
    if (HudWinController* hud = hudWin()) hud->SetLowerHUDActive(on);
}

bool ShowAddButtons() {
    return State().m_showAddButtons;
}

void ShowAddButtons(bool show) {
    WinMgrState& state = State();
    // Until SetAddButtons has supplied both buttons, the call is dropped and the setting isn't
    // stored either.
    if (!state.addCitizenButton || !state.addGemButton) return;
    state.m_showAddButtons = show;
    state.addGemButton->SetActive(show);
    // Hiding covers both buttons, but showing brings back only the gem button; the citizen button
    // is left as it is.
    if (!show) state.addCitizenButton->SetActive(false);
}

void SetAddButtons(engine::SceneObject* addCitizens, engine::SceneObject* addCrowns) {
    State().addCitizenButton = addCitizens;
    State().addGemButton = addCrowns;
}

bool IsSafeAreaDevice() {
    const engine::Vector2 screen = engine::Canvas::ScreenSize();
    const engine::Rect safe = engine::Canvas::SafeArea();
    // Rounding keeps a tiny difference from counting as a notch: a safe height of 2339.8 on a
    // screen of 2340 rounds to 2340 and matches, while 2248 does not.
    return std::nearbyint(safe.height) != screen.y || std::nearbyint(safe.width) != screen.x;
}

}  // namespace game::WinMgr
