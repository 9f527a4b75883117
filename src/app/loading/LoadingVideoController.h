#pragma once

#include <functional>

#include "ui/manager/WindowController.h"

namespace game {

// Covers the screen while a rewarded video loads, and until its reward arrives. The game's own videos, which are tips
// to read, play in this window.
class LoadingVideoController : public WindowController {
  public:
    engine::Bound<engine::Label> subtitleLabel{this, "subtitleLabel"};
    engine::Bound<engine::ProgressBar> progressBar{this, "progressBar"};

    void Init() override;
    void SetLoadingStatus() { SetStatus("video_loading", "video_loading_subtitle"); }
    void SetProcessingStatus() { SetStatus("video_processing_rewards", "video_reward_processing_subtitle"); }
    // Whoever closes the window before the time is over hasn't seen it.
    void Play(float seconds, std::function<void(bool isSeen)> onEnd);

    void OnDisable() override;
    void OnApplicationFocus(bool focused) override { m_isAway = !focused; }
    void Update(float seconds) override;

  private:
    void SetStatus(std::string_view title, std::string_view subtitle);
    void End(bool isSeen);

    std::function<void(bool isSeen)> m_onEnd;  // none: nothing plays
    float m_length = 0, m_seen = 0;            // seconds
    bool m_isAway = false;                     // nobody watches while another program is in front
};

}  // namespace game
