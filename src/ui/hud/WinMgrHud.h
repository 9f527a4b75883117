#pragma once

// Switches the HUD and its lower corners. The single buttons follow the player's progress: see HudWinController's
// ShowButtonsAfterFirstSteps and UpdateButtons.
namespace game::WinMgr {

void ShowHudWin();
void HideHudWin();  // its detail panels close

// For guided sequences.
void HideBottomRightAndLeftAnchors();  // the smaller buttons, too
void ShowBottomLeftAnchor();           // the battle button fades in
void ShowBottomRightAnchor();          // the market's

// --- its panel at the left, once that is loaded
void UpdateEventsButton();
void IncrementUnseenClanMessageCount();

}  // namespace game::WinMgr
