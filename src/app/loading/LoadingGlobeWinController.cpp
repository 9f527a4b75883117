/*
 * Moves the screen that hides a change of world through closing, waiting and opening. LeaveWorld
 * shows it, arms a timeout and closes the clouds; EnterWorld disarms the timeout, opens the clouds
 * and hides the screen; OnAppEnterAnimation fades the start's panel out instead. The steps are
 * delayed tasks and tweens, and LeaveWorld and the resets drop the tasks of an earlier phase.
 * m_cloudsClosed holds where the clouds are, and isLeavingWorld tells EnterWorld how long to wait.
 */
#include "app/loading/LoadingGlobeWinController.h"

#include "app/Main.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/session/MainBattle.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ServerSettings.h"
#include "content/bundles/UIAssetMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Widgets.h"
#include "services/platform/CountryMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

constexpr const char* JAPANESE_LOADING_IMAGE = "loadingJP";
constexpr float GLOBE_SECONDS = 2;  // of leaving, and of entering

}  // namespace

void LoadingGlobeWinController::SetWindowActive(bool active) {
    if (Object().IsActiveSelf() == active) return;
    Object().SetActive(active);
    // The loading window's bar and tip stay in front.
    engine::SceneObject* bar = WinMgr::GetWindow(WindowId::loadingWin);
    // Only a bar that lies behind is moved: one at index 3 goes to 5 when this screen is at 5,
    // while one at 7 stays there.
    if (active && bar && bar->SiblingIndex() < Object().SiblingIndex()) bar->SetSiblingIndex(Object().SiblingIndex());
}

void LoadingGlobeWinController::OnEnable() {
    SetCatchingTouches(true);
    if (!CountryMgr::IsJapan()) return;
    Util::SetActive(gameLoadingImage, true);
    LoadGameLoadingScreen(JAPANESE_LOADING_IMAGE);
}

void LoadingGlobeWinController::OnDisable() {
    m_initialLoad = isEnteringWorld = isLeavingWorld = false;
    // The next LeaveWorld closes the clouds from m_cloudsClosed, so they are put back to fully
    // open here. Their tween is stopped first, lest it move them again.
    engine::Tween::StopAll(this);
    SetCloudsClosed(0);
}

void LoadingGlobeWinController::Update(float seconds) {
    ageBadge->SetActive(m_initialLoad && CountryMgr::IsKorea());
    m_loadingWinTimeoutTime -= seconds;
    // The time runs down even when nothing is armed; m_timeoutEnabled decides whether that counts.
    // Clearing it in the same test makes the report and the reset happen at most once for each
    // LeaveWorld.
    if (m_loadingWinTimeoutTime > 0 || !std::exchange(m_timeoutEnabled, false)) return;
    DBG::Log("Loading window up for >= {0}", DBG::ERROR, DBG::Main, GlobalVars::LOADING_WIN_TIMEOUT_TIME_SECONDS);
    if (GlobalVars::ALLOW_SOFT_RESET_ON_LOADING_WIN_TIMEOUT) Main::SoftReset();
}

void LoadingGlobeWinController::ShowPanel(bool isBattle) {
    SetWindowActive(true);
    Util::SetActive(battle, isBattle);
    Util::SetActive(game, !isBattle);
    Util::SetActive(searchingContainer, !Main::IsInReplay() && !Main::IsInFriendlyBattle());
    // OnAppEnterAnimation fades this panel out. A fade still running is stopped before the alpha
    // goes back to 1, or it would go on fading a panel just shown.
    engine::Tween::StopAll(game);
    game->SetAlpha(1);
}

void LoadingGlobeWinController::SetCatchingTouches(bool catches) {
    Object().GetOrAddComponent<engine::TouchArea>()->SetEnabled(catches);
}

// Share 0 is open and 1 is closed. On a view 1000 wide, 0.5 puts the clouds 0.5 * (500 + 460) =
// 480 to each side. The search sign appears in the last quarter: its alpha is 0 up to 0.75, 0.5 at
// 0.875 and 1 at 1.
void LoadingGlobeWinController::SetCloudsClosed(float share) {
    constexpr float CLOUD_OVERHANG = 460;
    m_cloudsClosed = share;
    const float away = (1 - share) * (engine::Canvas::View().width / 2 + CLOUD_OVERHANG);
    leftClouds->SetLocalPosition({-away, 0});
    rightClouds->SetLocalPosition({away, 0});
    searchingContainer->SetAlpha(engine::Clamp01(share * 4 - 3));
}

// Starts from wherever the clouds are now, since each tick stores its share, so a move that
// interrupts another makes no jump.
void LoadingGlobeWinController::MoveClouds(float closedShare, float seconds) {
    engine::Tween::Value<float>(this, "clouds", m_cloudsClosed, closedShare, seconds, [this](float share) {
        SetCloudsClosed(share);
    }).With(engine::Ease::QuadInOut);
}

void LoadingGlobeWinController::ZoomIn() {
    if (GlobalVars::isInStreamingReplayMode) return SetCatchingTouches(false);
    // The zoom may end after this controller is gone, hence the reference that is tested first.
    // LeaveWorld sets m_timeoutEnabled, so the callers clear it before they come here.
    Util::DoEnterWorldZoomIn([self = engine::Ref(this)] {
        if (self && !self->m_timeoutEnabled) self->SetCatchingTouches(false);  // unless it is leaving again
    });
}

void LoadingGlobeWinController::LeaveWorld(float secondsToCover) {
    ShowPanel(true);
    StopAllTasks();  // an earlier entrance must not hide the screen under this one
    m_timeoutEnabled = isLeavingWorld = true;
    isEnteringWorld = false;
    m_loadingWinTimeoutTime = GlobalVars::LOADING_WIN_TIMEOUT_TIME_SECONDS;
    engine::Tween::Value<float>(searchingIcon, "circle", 0, 2 * engine::PI, 1.6f, [this](float angle) {
        searchingIcon->SetLocalPosition({18 * std::cos(angle), 18 * std::sin(angle)});
    }).Loop();
    WinMgr::CloseUIsAndBattleScreen();
    if (!GlobalVars::isInStreamingReplayMode) Util::DoLeaveWorldZoomOut();
    // OnEnable doesn't do this when the screen was already up, and an earlier ZoomIn may have let
    // touches through.
    SetCatchingTouches(true);
    SetCloudsClosed(secondsToCover > 0 ? m_cloudsClosed : 1);
    MoveClouds(1, secondsToCover);
    if (CountryMgr::IsJapan()) After(1, [this] { LoadBattleLoadingScreen(JAPANESE_LOADING_IMAGE); });
    After(GLOBE_SECONDS, [this] { isLeavingWorld = false; });
}

void LoadingGlobeWinController::EnterWorld(Action OnComplete) {
    constexpr float SECONDS_TO_OPEN = 0.7f;
    // An entrance while isLeavingWorld is still set zooms after 0.5 seconds, has the clouds open
    // at 0.5 + 0.7 = 1.2 and hides the screen at 2.
    const float secondsToZoom = isLeavingWorld ? 0.5f : 1.5f;
    ShowPanel(true);
    isEnteringWorld = true;
    m_timeoutEnabled = false;
    if (CountryMgr::IsJapan()) After(1, [this] { Util::SetActive(battleLoadingImage, false); });
    After(secondsToZoom, [this] {
        ZoomIn();
        MoveClouds(0, SECONDS_TO_OPEN);
    });
    After(GLOBE_SECONDS, [this, OnComplete = std::move(OnComplete)] {
        const Action finish = OnComplete;  // hiding ends this task
        engine::Tween::StopAll(searchingIcon);
        SetWindowActive(false);
        if (finish) finish();
        Main::StartOffensiveMissileScan();
    });
}

void LoadingGlobeWinController::OnAppEnterAnimation(Action OnComplete) {
    constexpr float SECONDS_TO_ZOOM = 0.75f, SECONDS_TO_END = 1;
    ShowPanel(false);
    m_timeoutEnabled = false;
    Util::SetActive(versionLabel, false);
    ZoomIn();
    Util::FadeOut(*game, SECONDS_TO_ZOOM);
    After(SECONDS_TO_END, [this, OnComplete = std::move(OnComplete)] {
        const Action finish = OnComplete;
        Util::SetActive(gameLoadingImage, false);
        SetWindowActive(false);
        if (finish) finish();
    });
}

void LoadingGlobeWinController::OnSoftReset() {
    OnHardReset();
    // Lets LoadBattleLoadingScreen fetch its picture anew; while the flag is set, calls only show
    // the one it has.
    m_battleLoadingScreenSet = false;
    WinMgr::CloseUIsAndBattleScreen();
}

void LoadingGlobeWinController::OnHardReset() {
    m_timeoutEnabled = isEnteringWorld = isLeavingWorld = false;
    ShowPanel(false);
    // Drops the pending waits, so the action of an interrupted EnterWorld or OnAppEnterAnimation
    // doesn't run.
    StopAllTasks();
}

void LoadingGlobeWinController::LoadGameLoadingScreen(const std::string& imageName) {
    if (engine::TexturePtr image = UIAssetMgr::LoadLoadingScreen(imageName)) gameLoadingImage->SetTexture(image);
}

void LoadingGlobeWinController::LoadBattleLoadingScreen(const std::string& imageName) {
    Util::SetActive(battleLoadingImage, true);
    if (std::exchange(m_battleLoadingScreenSet, true)) return;
    if (engine::TexturePtr image = UIAssetMgr::LoadLoadingScreen(imageName)) battleLoadingImage->SetTexture(image);
}

REGISTER_WINDOW(LoadingGlobeWinController);

}  // namespace game
