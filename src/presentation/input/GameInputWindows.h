#pragma once

// Calls from world input into the windows.
namespace game::GameInputWindows {

// The alliance laws and the library are seen by a camera of their own.
bool IsLawsCameraInUse();
void OnHomeTap();
// Cancels purchases and placements that began in the market, the inventory and the attack history.
void CancelPurchases();

}  // namespace game::GameInputWindows
