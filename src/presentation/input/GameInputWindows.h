#pragma once

// Calls from world input into the windows.
namespace game::GameInputWindows {

// The alliance laws and the library are seen by a camera of their own.
bool IsLawsCameraInUse();
void OnHomeTap();
// Cancels whatever the player is about to place, wherever it was bought.
void CancelPurchases();

}  // namespace game::GameInputWindows
