#pragma once

#include "engine/Pending.h"

// What touches of the world ask the windows.
namespace game::GameInputWindows {

PENDING("the window manager: popups, the windows with a camera of their own, those that a tap at home closes");
inline bool IsPopupUp() {
    return false;
}
// The alliance laws and the library are seen by a camera of their own.
inline bool IsLawsCameraInUse() {
    return false;
}
inline void OnHomeTap() {}
// What is being bought or placed out of the market, the inventory and the attack history.
inline void CancelPurchases() {}

}  // namespace game::GameInputWindows
