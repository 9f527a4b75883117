/*
 * Switches the HUD as a whole and a fixed group of its buttons for guided sequences. Showing the
 * HUD may bring it into being, while the other calls work just on one that is already there and
 * otherwise do nothing to it. A guided sequence first hides the whole group, then fades the battle
 * and the market button back in.
 */
#include "ui/hud/WinMgrHud.h"

#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game::WinMgr {
namespace {

// The HUD's parts that a guided sequence hides when it starts. The battle and the market button are shown again one by
// one.
constexpr HudWinController::Part HudWinController::*GUIDED_HUD_BUTTONS[] = {
    &HudWinController::attackButton,    &HudWinController::shieldWin,         &HudWinController::marketButton,
    &HudWinController::settingsButton,  &HudWinController::leaderboardButton, &HudWinController::worldWarButton,
    &HudWinController::editorButton,    &HudWinController::allianceButton,    &HudWinController::messagesButton,
    &HudWinController::inventoryButton, &HudWinController::specialDealButton, &HudWinController::buildingRecButton,
};

void FadeInHudButton(HudWinController::Part HudWinController::*button) {
    constexpr float FADE_SECONDS = 1;
    HudWinController* hud = hudWin(Load::Never);
    // A request made while there is no HUD is dropped, not kept for later.
    if (!hud) return;
    (hud->*button)->SetActive(true);
    // A button without a widget has nothing to fade and simply appears at once.
    if (auto* widget = (hud->*button)->GetComponent<engine::Widget>()) Util::FadeIn(*widget, FADE_SECONDS);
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
    // The two fade-in functions bring back two of these twelve; the other ten stay hidden until
    // other code activates them.
    for (const auto button : GUIDED_HUD_BUTTONS) (hud->*button)->SetActive(false);
}

void ShowBottomLeftAnchor() {
    FadeInHudButton(&HudWinController::attackButton);
}

void ShowBottomRightAnchor() {
    FadeInHudButton(&HudWinController::marketButton);
}

}  // namespace game::WinMgr
