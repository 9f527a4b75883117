#pragma once

// What touches of the world ask the windows, and tell them.
namespace game::GameInputWindows {

// The alliance laws and the library are seen by a camera of their own.
bool IsLawsCameraInUse();
void OnHomeTap();
// What is being bought or placed out of the market, the inventory and the attack history.
void CancelPurchases();

}  // namespace game::GameInputWindows
