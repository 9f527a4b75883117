#pragma once

// Closes all windows except those over which the next one opens.
namespace game::WinMgr {

struct KeptWindows {
    bool war = false, campaign = false;  // campaign: also the window that prepares a battle
};
void CloseUIs(KeptWindows kept);

}  // namespace game::WinMgr
