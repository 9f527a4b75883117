#pragma once

// Switches the HUD and its lower corners. The single buttons follow the player's progress: see HudWinController's
// ShowButtonsAfterFirstSteps and UpdateButtons.
namespace game::WinMgr {

void ShowHudWin();
void HideHudWin();  // its detail panels close

void HideBottomRightAndLeftAnchors();
void ShowBottomLeftAnchor();  // both fade in
void ShowBottomRightAnchor();

}  // namespace game::WinMgr
