/*
 * Fills a bar from the time that named steps have taken and runs an action when it is full.
 * RegisterLoadingBar resets the steps, StartLoadingStep and FinishLoadingStep change them, and
 * each Update turns ElapsedTime into the bar's value. A secondary progress can take the bar over
 * meanwhile; as it is below 1, the action waits until it has ended.
 */
#include "app/loading/LoadingWinController.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainMemory.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/loading/LoadingTipConfig.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "core/ApplicationHooks.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/ui/Label.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/manager/WindowTypes.h"

namespace game {
namespace {

const engine::TemplateComponent<LoadingWinController> s_loadingWin("LoadingWinController");

constexpr float LEAST_SHOWN = 0.0001f;
constexpr float LOW_END_FACTOR = 1.5f;

}  // namespace

void LoadingWinController::OnEnable() {
    // Freeing memory may cost a frame, which nobody notices behind this window.
    if (Main::pm() && Main::pm()->IsInFTUE())
        Main::GCForFtueBattleLoadScreen();
    else
        Main::GCForAllLoadScreens();
    progressBar->SetValue(0);
    // A countdown registered before the window is enabled already owns the label, which a tip
    // would overwrite.
    if (!m_countdownBehaviour) ShowTip();
    ShowBackgroundContent(true);
    ShowWorldWarLook(WorldWarMgr::IsAwayAtWar() || WinMgr::IsWorldWarActive());
}

void LoadingWinController::RegisterLoadingBar(float totalTime, Action OnComplete) {
    m_onComplete = std::move(OnComplete);
    DBG::Log("[LoadingBar] Registering loading bar: {0}s", totalTime);
    m_loadingSteps.Clear();
    m_realTime = 0;
    // A low-end device gets half as much time again: 24 seconds become 36, so the same steps fill
    // less of the bar.
    m_totalTime = ScalabilityMgr::IsLowEndDevice() ? totalTime * LOW_END_FACTOR : totalTime;
    m_lastStepFinishTime = engine::Clock::RealTime();
}

void LoadingWinController::RegisterCountdownLoadingBar(float totalTime, Action OnComplete) {
    // The flag stays set until OnDisable; RegisterLoadingBar alone doesn't clear it.
    m_countdownBehaviour = true;
    RegisterLoadingBar(totalTime, std::move(OnComplete));
}

void LoadingWinController::StartLoadingStep(std::string_view step, float estimatedTime) {
    if (m_loadingSteps.ContainsKey(step)) {
        DBG::Log("[LoadingBar] Loading step with step id {0} already exists", DBG::WARN, DBG::Main, step);
        return;
    }
    m_loadingSteps.Add(std::string(step), {estimatedTime, engine::Clock::RealTime()});
}

void LoadingWinController::FinishLoadingStep(std::string_view step) {
    const LoadingStep* running = m_loadingSteps.Find(step);
    if (!running) {
        DBG::Log("[LoadingBar] Loading step {0} does not exist", DBG::WARN, DBG::Main, step);
        return;
    }
    // Counts the estimate, not the time taken: a step of 4 seconds that ends after 1 adds 4. It is
    // read before Remove, as running points into the dictionary.
    m_realTime += running->estimatedTime;
    m_lastStepFinishTime = engine::Clock::RealTime();
    m_loadingSteps.Remove(step);
}

void LoadingWinController::SetSecondaryProgress(float progress) {
    m_secondaryProgress = progress;
    m_secondary = progress < 1;
}

float LoadingWinController::ElapsedTime() const {
    if (m_secondary) return m_realTime;
    const double now = engine::Clock::RealTime();
    // This idle time isn't added to m_realTime, so it drops out when the next step starts.
    if (m_loadingSteps.Count() == 0) return m_realTime + static_cast<float>(now - m_lastStepFinishTime);
    float elapsed = m_realTime;
    // With 4 seconds finished, a step of 3 that began 2 seconds ago and one of 5 that began 9
    // seconds ago give 4 + 2 + 5 = 11.
    for (const auto& [name, step] : m_loadingSteps)
        elapsed += std::min(step.estimatedTime, static_cast<float>(now - step.timeStarted));
    return elapsed;
}

void LoadingWinController::Update(float) {
    const float elapsed = ElapsedTime();
    // A total of 0 leaves the bar at LEAST_SHOWN, and its action doesn't run.
    const float share = m_secondary ? m_secondaryProgress : m_totalTime > 0 ? elapsed / m_totalTime : 0;
    progressBar->SetValue(std::max(share, LEAST_SHOWN));
    if (m_countdownBehaviour) {
        // Rounds up: 10 seconds with 3.2 gone show 7. Past the total, max keeps the label at 0.
        const int left = engine::RoundTowardZero(std::ceil(m_totalTime - elapsed));
        SetTooltip(TextFormat::Format(Application().GetMessageText("countdown_label"), std::max(left, 0)));
    }
    if (progressBar->Value() < 1 || !m_onComplete) return;
    // m_onComplete is emptied before the call, so a bar registered inside it keeps its own action.
    std::exchange(m_onComplete, {})();  // may hide the window or register the next bar
}

void LoadingWinController::ShowBackgroundContent(bool show) {
    hiddenPanel->SetActive(show);
}

void LoadingWinController::ShowProgBar(bool show) {
    progPanel->SetActive(show);
}

void LoadingWinController::SetTooltip(std::string_view text) {
    tipLabel->SetText(text);
}

void LoadingWinController::ShowTip() {
    if (!Main::Context().configLoaded) return;
    const int32_t age = Util::ParseInt(IOUtil::ReadValueFromLocalProfile("age", "0"), 0);
    const LoadingTipConfig* tip = LoadingTipConfig::Choose(Main::gameConfig().loadingTips, age);
    SetTooltip(tip ? tip->GetText() : std::string());
}

void LoadingWinController::LoadToolTip() {
    if (!Main::Context().configLoaded) return;
    ShowTip();
    tipLabel->Object().SetActive(false);  // its animations start anew
    tipLabel->Object().SetActive(true);
}

void LoadingWinController::ShowWorldWarLook(bool atWar) {
    wwLogo->SetActive(atWar);
    wwTexture->SetActive(atWar);
    regularLogo->SetActive(!atWar);
    regularTexture->SetActive(!atWar);
}

REGISTER_WINDOW(LoadingWinController);

}  // namespace game
