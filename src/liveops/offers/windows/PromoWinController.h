#pragma once

#include <string>
#include <string_view>

#include "engine/Pending.h"
#include "engine/ui/Label.h"
#include "ui/manager/WindowController.h"

namespace game {

// The window of promotions and sales.
class PromoWinController : public WindowController {
  public:
    static constexpr const char *EVENT_PASS_HASH = "eventpass", *TREASURE_PASS_HASH = "treasurePass";

    PENDING("promotions: their window");
    static inline bool isPurchasingAUD = false;  // the age-up deal: until it is done no sync replaces the deal
    bool isOpenAsDailyPopup = false;
    void OnCloseDailyPopup() { isOpenAsDailyPopup = false; }
    static void SendEnterFunnelAnalytics(std::string_view /*clickAction*/) {}
    void Reinit() {}  // with the offers that there are now
    std::string GetCurrentTabGroup() const { return {}; }
    std::string GetCurrentSplashURL() const { return {}; }
    std::string GetCurrentPackageId() const { return {}; }
};

}  // namespace game
