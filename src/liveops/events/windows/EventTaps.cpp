/*
 * Holds back taps while a guide runs. The check is made when the tap comes, not when the handler
 * is set, so a handler stays valid as guides start and end.
 */
#include "liveops/events/windows/EventTaps.h"

#include <utility>

#include "liveops/rails/RailStep.h"
#include "liveops/rails/RailsMgr.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

bool EventTaps::IsGuided() {
    return RailsMgr::IsEnabled() || RailsMgr::RailId() == "event_system";
}

bool EventTaps::IsAllowed(const engine::SceneObject& control) {
    const RailStep* step = RailsMgr::CurrentStep();
    // While guided but without a current step, no control is allowed.
    return !IsGuided() || (step && step->IsTarget(control));
}

void EventTaps::OnTap(engine::SceneObject* control, std::string historyEvent, std::function<void()> action) {
    Util::OnTap(control, std::move(historyEvent), [control, action = std::move(action)] {
        if (IsAllowed(*control)) action();
    });
}

}  // namespace game
