#pragma once

#include "ui/manager/WindowController.h"

namespace game {

// Covers the wait for a rewarded video, and for its reward.
class LoadingVideoController : public WindowController {
  public:
    engine::Bound<engine::Label> subtitleLabel{this, "subtitleLabel"};

    void Init() override;
    void SetLoadingStatus() { SetStatus("video_loading", "video_loading_subtitle"); }
    void SetProcessingStatus() { SetStatus("video_processing_rewards", "video_reward_processing_subtitle"); }

  private:
    void SetStatus(std::string_view title, std::string_view subtitle);
};

}  // namespace game
