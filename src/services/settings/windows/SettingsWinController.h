#pragma once

#include "engine/Pending.h"

namespace game {

// The window for music, sounds, language and account.
class SettingsWinController {
  public:
    PENDING("the settings window");
    void ShowLanguageLoadingWin(bool) {}
    bool IsPanelShown() const { return false; }
    void OnSoftReset() {}
};

}  // namespace game
