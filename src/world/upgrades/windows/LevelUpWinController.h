#pragma once

#include <string>

#include "engine/Animation.h"
#include "engine/ui/Bound.h"

namespace game {

// A new level and its reward: it springs up over whatever is there, takes no touches, and goes by itself.
class LevelUpWinController : public engine::Controller {
  public:
    engine::Bound<engine::Label> messageLabel{this, "messageLabel"};
    engine::Bound<engine::Label> rewardLabel{this, "rewardLabel"};
    engine::Bound<engine::SceneObject> rewardPanel{this, "rewardPanel"};

    void Init(std::string message, std::string rewardMessage);  // before it is shown
    void OnFinished();
    void OnEnable() override;

  private:
    engine::Animation& levelAnim();
    void Play();

    std::string m_message, m_rewardMessage;
};

}  // namespace game
