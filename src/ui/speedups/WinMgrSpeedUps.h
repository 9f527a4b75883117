#pragma once

#include <string>

namespace game {

class EntityController;

// Showing.inc opens the speed-up window for any kind of job, and refreshes the list of jobs.
namespace WinMgr {

void ShowSpeedUpUseWin(EntityController& entity);  // for its upgrade or construction

// Names the tab to open. Without one it is the speed-up tab.
struct ShowMeRequest {
    bool advisor = false, showMe = false, speedUp = false;
    std::string promoHash{};  // of the promotion to return to
};
void ShowShowMeWin(const ShowMeRequest& request);

}  // namespace WinMgr
}  // namespace game
