/*
 * Opens the speed-up window for an entity, by wrapping it in a job target, and the show-me window
 * on the tab that a request asks for.
 */
#include "ui/speedups/WinMgrSpeedUps.h"

#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowIds.h"
#include "ui/speedups/EntityJob.h"
#include "ui/speedups/ShowMeWinController.h"
#include "ui/speedups/SpeedableTarget.h"
#include "world/entity/EntityController.h"

namespace game {

void WinMgr::ShowSpeedUpUseWin(EntityController& entity) {
    ShowSpeedUpUseWin(SpeedableTarget::Make<EntityJob>(entity), {}, {});
}

void WinMgr::ShowShowMeWin(const ShowMeRequest& request) {
    GameInputArbitrator::OnOpenWindow();
    // If the window doesn't open, neither its tab is set nor the analytics event sent.
    if (!WinMgr::Show(WindowId::showMeWin)) return;
    using Tab = ShowMeWinController::Tab;
    // When several flags are set, advisor wins over showMe. The speedUp flag isn't read, because
    // that tab is the fallback.
    showMeWin()->Show(request.advisor  ? Tab::Advisor
                      : request.showMe ? Tab::Discount
                                       : Tab::SpeedUp,
                      request.promoHash);
    Analytics::GetEvent<PopupEvent>(showMeWin()).Open(PopupEvent::Name::showme);
}

}  // namespace game
