#pragma once

// Closes many windows at once, but for those that the next one belongs to.
namespace game::WinMgr {

struct KeptWindows {
    bool war = false, campaign = false;  // with the preparation of a battle
};
void CloseUIs(KeptWindows kept);

}  // namespace game::WinMgr
