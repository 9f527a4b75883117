//INC ui/manager/WinMgrShowing.h ui/speedups/ShowMeWinController.h

namespace game {

void WinMgr::ShowSpeedUpUseWin(EntityController& entity) {
    ShowSpeedUpUseWin(SpeedableTarget::Make<EntityJob>(entity), {}, {});
}

void WinMgr::ShowShowMeWin(const ShowMeRequest& request) {
    GameInputArbitrator::OnOpenWindow();
    if (!WinMgr::Show(WindowId::showMeWin)) return;
    using Tab = ShowMeWinController::Tab;
    showMeWin()->Show(request.advisor ? Tab::Advisor : request.showMe ? Tab::Discount : Tab::SpeedUp, request.promoHash);
    Analytics::WindowOpenedEvent("showme");
}

}  // namespace game
