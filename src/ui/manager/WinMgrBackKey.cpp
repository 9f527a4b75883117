#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/simulation/MainLoops.h"
#include "battle/session/MainBattle.h"
#include "config/settings/GlobalVars.h"
#include "engine/Clock.h"
#include "engine/NativeAlert.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Touches.h"
#include "liveops/rails/RailStep.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/input/GameInputWindows.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/platform/windows/AccountLoginView.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrState.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"

// The back key, and the Enter key.
namespace game::WinMgr {
namespace {

bool MayUseKeys() {
    return !IsLoadingWinActive() && Main::IsSimulationRunning() && !GlobalVars::isPossiblyIdle &&
           !GlobalVars::inPersistenceError && !engine::NativeAlert::Current();
}

void ForgetDestroyedWindows() {
    std::erase_if(State().m_openedWindows, [](const WinMgrState::Opened& opened) { return !opened.window; });
}

// Ends what isn't a window: a purchase, the HUD's panels, a selection. Returns false if there was nothing to end.
bool CloseLooseEnds() {
    if (GlobalVars::isPurchasingBuilding) {
        GameInputWindows::CancelPurchases();
        return true;
    }
    HudWinController* hud = hudWin(Load::Never);
    if (hud && hud->ClearDetailWins()) return true;
    if (!GameInputArbitrator::currentlySelectedObject()) return false;
    GameInputArbitrator::DoUnselect(false);
    return true;
}

// Like a tap on the speaker's button. Returns false if the guide waits for something else. The second press of a double
// press does nothing, or the next line would never be seen.
bool ContinueGuide() {
    constexpr double SECONDS_TO_SEE = 0.35;
    if (!RailsMgr::StepHas(TagEnum::show_continue_button)) return false;
    const double now = engine::Clock::RealTime();
    if (now < State().guideContinuedAt + SECONDS_TO_SEE) return true;
    State().guideContinuedAt = now;
    RailsMgr::OnUIClick(RailsMgr::CurrentStep()->TryGetUITarget());
    return true;
}

}  // namespace

void AddOpenedWindow(engine::SceneObject* window) {
    AddOpenedWindowWithAction(
        window, [window = engine::Ref<engine::SceneObject>(window)] { SetActiveAnimated(window.Get(), false); });
}

void AddOpenedWindowWithAction(engine::SceneObject* window, Action closeAction) {
    if (!window) return;
    // The HUD's panels would stay open beside the window.
    if (HudWinController* hud = hudWin(Load::Never)) hud->ClearDetailWins();
    if (engine::SceneObject* advisor = GetWindow(WindowId::AdvisorWin); advisor && advisor != window)
        advisor->SetActive(false);
    RemoveOpenedWindow(window);
    State().m_openedWindows.push_back({window, std::move(closeAction)});
    Analytics::GetEvent<DialogEvent>(window).Open(window->Name());
}

// Compares names, because a window that was loaded again is another object.
void RemoveOpenedWindow(engine::SceneObject* window) {
    if (!window) return;
    auto& opened = State().m_openedWindows;
    const auto found = std::find_if(opened.rbegin(), opened.rend(), [window](const WinMgrState::Opened& entry) {
        return entry.window && entry.window->Name() == window->Name();
    });
    if (found == opened.rend()) return;
    opened.erase(std::next(found).base());
    if (Analytics::IsInProgress<DialogEvent>(window)) Analytics::GetEvent<DialogEvent>(window).Close();
}

bool IsAnyWindowOpen() {
    ForgetDestroyedWindows();
    return !State().m_openedWindows.empty();
}

void OnBackKey() {
    if (!MayUseKeys() || GlobalVars::isPossiblyAFK) return;
    if (AccountLoginView::Cancel()) return;  // it stands before all other windows, and opens in guided sequences too
    if (Main::IsInReplay()) return Main::GoHomeFromBattle();
    const PlayerModel* model = Main::pm();
    const bool isInTutorial = model && model->IsInFTUE(), isGuided = isInTutorial || RailsMgr::IsEnabled();
    if (!isInTutorial && ContinueGuide()) return;
    if (isGuided && CloseExitPrompt()) return;
    if (isGuided && IsOkCancelPopupActive()) return;  // the exit prompt would take the place of its question
    if (isGuided || (!IsAnyWindowOpen() && !CloseLooseEnds())) return ShowExitPrompt();
    if (!IsAnyWindowOpen()) return;
    const Action close = State().m_openedWindows.back().closeAction;
    if (close) close();
    RailsMgr::OnUIClick(nullptr);
    if (IsAnyWindowOpen()) return;
    Main::SetMainCameraRender(true);
    SetLowerHUDActive(true);
}

void OnEnterKey() {
    if (!MayUseKeys()) return;
    const engine::SceneObject* selected = engine::Touches::Selected();
    const auto* input = selected ? selected->GetComponent<engine::InputField>() : nullptr;
    if (input && input->isMultiline) return;  // a new line
    const engine::SceneObject* top = IsAnyWindowOpen() ? State().m_openedWindows.back().window.Get() : nullptr;
    if (auto* question = top ? top->GetComponent<PopupWinController>() : nullptr) return question->Confirm();
    if (!input) ContinueGuide();
}

}  // namespace game::WinMgr
