/*
 * Gives callers of the promotions window empty texts and holds one flag, for being opened as the
 * daily popup, which OnCloseDailyPopup clears.
 */
#pragma once

#include <string>

#include "engine/Pending.h"
#include "ui/WindowController.h"

namespace game {

// The window of promotions and sales.
class PromoWinController : public WindowController {
  public:
    PENDING("promotions: their window");
    bool isOpenAsDailyPopup = false;
    void OnCloseDailyPopup() { isOpenAsDailyPopup = false; }
    std::string GetCurrentTabGroup() const { return {}; }
    std::string GetCurrentSplashURL() const { return {}; }
    std::string GetCurrentPackageId() const { return {}; }
};

}  // namespace game
