#pragma once

#include <array>
#include <deque>
#include <string>
#include <vector>

#include "engine/Callback.h"
#include "engine/SceneObject.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"

namespace game::WinMgr {

// The window manager's internal state.
struct WinMgrState {
    struct Slot {
        engine::Ref<engine::SceneObject> object;
        WindowType::Controller controller;
    };
    struct Opened {
        engine::Ref<engine::SceneObject> window;
        Action closeAction;
    };
    std::array<Slot, WINDOW_COUNT> windows;
    engine::Ref<engine::SceneObject> UIRoot, SafeUIRoot;
    std::vector<Opened> m_openedWindows;  // the newest comes last
    std::deque<engine::Callback<>> onShowMainHudHandlers;
    int32_t mainHudHolds = 0;  // while many windows close, the actions wait for the last one
    engine::Ref<engine::SceneObject> addCitizenButton, addGemButton;

    bool m_initialLogin = true;  // until the first screen after a login was shown
    bool m_showAddButtons = false;
    bool isChatShown = false, isAttackHistoryShown = false, m_inWorldWar = false, revolutionWindowActive = false;
    bool showCommandPostOverflowFTUE = false;
    bool m_showAllianceLevelUp = false;
    int32_t m_allianceLevelUp = 0;
    int32_t m_promptedFinishWorkerPopupCounter = 0;
    std::string brokenBattle;     // the pending message of ReportBrokenBattle
    double guideContinuedAt = 0;  // by a key, in real time
};
WinMgrState& State();

void RunMainHudActions();
void OnEnterKey();               // confirms the popup on top, or continues the guide
bool CountsAsOpen(WindowId id);  // active, and the HUD waits for it

}  // namespace game::WinMgr
