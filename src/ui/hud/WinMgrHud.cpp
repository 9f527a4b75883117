#include "ui/hud/WinMgrHud.h"

#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game::WinMgr {
namespace {

void FadeInHudCorner(HudWinController::Part HudWinController::*corner) {
    constexpr float FADE_SECONDS = 1;
    HudWinController* hud = hudWin(Load::Never);
    if (!hud) return;
    (hud->*corner)->SetActive(true);
    if (auto* widget = (hud->*corner)->GetComponent<engine::Widget>()) Util::FadeIn(*widget, FADE_SECONDS);
}

}  // namespace

void ShowHudWin() {
    if (HudWinController* hud = hudWin()) hud->Object().SetActive(true);
}

void HideHudWin() {
    Hide(WindowId::hudWin);
    if (HudWinController* hud = hudWin(Load::Never)) hud->ClearDetailWins();
}

void HideBottomRightAndLeftAnchors() {
    HudWinController* hud = hudWin(Load::Never);
    if (!hud) return;
    hud->anchorBottomLeft->SetActive(false);
    hud->anchorBottomRight->SetActive(false);
}

void ShowBottomLeftAnchor() {
    FadeInHudCorner(&HudWinController::anchorBottomLeft);
}

void ShowBottomRightAnchor() {
    FadeInHudCorner(&HudWinController::anchorBottomRight);
}

}  // namespace game::WinMgr
