/*
 * Shows either a status text or a timed tip with a progress bar. Play keeps a callback, Update
 * counts the watched seconds, and End hands over the result: true when the time is up, false when
 * the window is disabled before that.
 */
#include "app/loading/LoadingVideoController.h"

#include <utility>

#include "app/Main.h"
#include "app/loading/LoadingTipConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Label.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/manager/WindowTypes.h"

namespace game {

void LoadingVideoController::Init() {
    WindowController::Init();
    SetLoadingStatus();
}

void LoadingVideoController::SetStatus(std::string_view title, std::string_view subtitle) {
    SetTitle(MiscMessageMgr::GetWithLoc(title));
    subtitleLabel->SetText(MiscMessageMgr::GetWithLoc(subtitle));
    progressBar->Object().SetActive(false);
}

void LoadingVideoController::Play(float seconds, std::function<void(bool isSeen)> onEnd) {
    // Comes first because it hides the progress bar and sets the subtitle, which a tip then
    // replaces.
    SetLoadingStatus();
    const LoadingTipConfig* tip =
        LoadingTipConfig::Choose(Main::gameConfig().loadingTips, Main::pm() ? Main::pm()->GetAge() : 1);
    if (tip) subtitleLabel->SetText(tip->GetText());
    progressBar->Object().SetActive(true);
    progressBar->SetValue(0);
    m_length = seconds;
    m_seen = 0;
    m_onEnd = std::move(onEnd);
}

void LoadingVideoController::Update(float seconds) {
    if (!m_onEnd || m_isAway) return;
    m_seen += seconds;
    progressBar->SetValue(std::min(m_seen / m_length, 1.0f));
    if (m_seen >= m_length) End(true);
}

void LoadingVideoController::OnDisable() {
    WindowController::OnDisable();
    m_isAway = false;  // a closed window doesn't hear of the player's return
    End(false);
}

void LoadingVideoController::End(bool isSeen) {
    // Emptying m_onEnd before the call gives one answer per Play and lets the callback start
    // another.
    if (const auto onEnd = std::exchange(m_onEnd, nullptr)) onEnd(isSeen);
}

REGISTER_WINDOW(LoadingVideoController);

}  // namespace game
