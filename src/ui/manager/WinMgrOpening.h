#pragma once

#include <cstdint>
#include <type_traits>

#include "ui/manager/WinMgr.h"

// For the sources of windows: how the operations that others call open them.
//
//     void WinMgr::ShowVaultWin(EntityController& vault) {
//         Open(vaultWin(), CLOSE_OTHERS | ASK_FIRST, [&](auto& win) { win.Show(vault); });
//     }
namespace game::WinMgr {

// Steps of opening a window, taken in this order.
enum OpeningSteps : uint8_t {
    OVER_OTHERS = 0,   // none: it opens over what is there
    CLOSE_OTHERS = 1,  // all other windows close
    DROP_INPUT = 2,    // what a finger has begun in the city ends
    ASK_FIRST = 4,     // its controller is asked before the window shows, else after; false keeps it closed
};

void PrepareOpening(int steps);

// Nothing happens without the window.
template <class Window, class Ask>
void Open(Window* window, int steps, const Ask& ask) {
    if (!window) return;
    PrepareOpening(steps);
    if (steps & ASK_FIRST) {
        if constexpr (std::is_same_v<decltype(ask(*window)), bool>) {
            if (!ask(*window)) return;
        } else {
            ask(*window);
        }
    }
    SetActiveAnimated(&window->Object(), true);
    if (!(steps & ASK_FIRST)) ask(*window);
}

// The window if it was loaded and is open: UpdateTradeWin and the like tell it something.
template <class Window>
Window* IfOpen(Window* window) {
    return window && window->Object().IsActiveSelf() ? window : nullptr;
}

}  // namespace game::WinMgr
