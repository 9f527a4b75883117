#pragma once

#include <functional>
#include <memory>
#include <string>

namespace game {

class EntityController;
class SpeedableTarget;

namespace WinMgr {

using Action = std::function<void()>;

// The speed-up window, for any kind of job.
void ShowSpeedUpUseWin(const std::shared_ptr<SpeedableTarget>& target, const Action& onApplied,
                       const Action& onSuccess);
void ShowSpeedUpUseWin(EntityController& entity);  // for its upgrade or construction

// Names the tab to open. Without one it is the speed-up tab.
struct ShowMeRequest {
    bool advisor = false, showMe = false, speedUp = false;
    std::string promoHash{};  // of the promotion to return to
};
void ShowShowMeWin(const ShowMeRequest& request);
void UpdateShowMeSpeedUp();  // if it is open: the list of jobs

}  // namespace WinMgr
}  // namespace game
