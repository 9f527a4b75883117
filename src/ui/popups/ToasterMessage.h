#pragma once

#include <string>

#include "ui/manager/WindowController.h"

namespace engine {
class Animation;
}

namespace game {

// Notices that come in one after the other and stay for a set time each.
struct ToasterMessage {
    static void Add(const std::string& message, bool allowDuplicates = false);
    static void Play(const std::string& message);
    static void PlayCurNotifLoop();
    static void OnPlayComplete();
    static void Reset();  // as before the first use: its window is gone
};

// The place where they show.
class GlobalNotificationSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> Label{this, "Label"};

    void PlayAnimation(const char* clip);
    void OnGlobalNotifIntroAnimEndTrigger();
    void Awake() override;

  private:
    engine::Ref<engine::Animation> m_animation;
};

}  // namespace game
