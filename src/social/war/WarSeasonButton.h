#pragma once

#include <cstdint>
#include <string>

#include "engine/Pending.h"

namespace game {

PENDING("alliance war: its seasons, and their button in the HUD");

class WarSeasonButtonConfig {
  public:
    bool enabled = false;
    std::string IconSplashUrl;
    int64_t IconSplashSize = 0;
    bool ShouldShowButton() const { return false; }  // the season has begun and isn't over
    void SubscribeToPopupEventChanges() {}
};

struct WarSeasonButton {
    static void OnClick() {}
    static void PlayPingAnim() {}  // now and then, until the player has seen the season
};

}  // namespace game
