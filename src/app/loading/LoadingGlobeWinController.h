#pragma once

#include <functional>

#include "engine/Pending.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

// Covers the way into the city, and from there to a battle.
class LoadingGlobeWinController : public engine::Controller {
  public:
    engine::Bound<engine::Label> versionLabel{this, "versionLabel"};

    PENDING("the globe screen");
    void SetWindowActive(bool active) { Object().SetActive(active); }
    void SetInitialLoad() {}
    void OnSoftReset() {}
    // Its two ways out, into a battle and into the city. It hides itself.
    void EnterWorld(const std::function<void()>& OnComplete) { OnAppEnterAnimation(OnComplete); }
    void OnAppEnterAnimation(const std::function<void()>& OnComplete) {
        SetWindowActive(false);
        if (OnComplete) OnComplete();
    }
};

}  // namespace game
