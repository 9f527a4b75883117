/*
 * Builds the developers' window of cheats from a table. Init makes one button for each entry of
 * CHEATS, and a tap closes the window if the entry asks for it and then runs the entry's function.
 * A new cheat therefore needs only a new line in the table, and the terminal's command opens or
 * closes the whole window.
 */
#include "services/devtools/DebugWinController.h"

#include "app/Main.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "engine/App.h"
#include "engine/ui/Grid.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "liveops/inbox/windows/ChooseRewardWinController.h"
#include "player/nations/windows/WinMgrNations.h"
#include "server/requests/ServerMatchmaking.h"
#include "services/devtools/CombatTestWinController.h"
#include "services/devtools/DeveloperWindow.h"
#include "services/devtools/MainDeveloper.h"
#include "services/devtools/Terminal.h"
#include "services/devtools/UnitTestWinController.h"
#include "services/devtools/WorldEditorWinController.h"
#include "services/settings/windows/WinMgrSettings.h"
#include "social/leagues/LeagueMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/layout/LayoutEditor.h"

namespace game {

namespace {

struct Cheat {
    const char* text;
    // A plain function pointer, so a lambda in the table can't capture anything.
    void (*onClick)();
    // False for switches and modes that leave the window open, so that they can be tapped again.
    bool hidesWindow = true;
};

void ToggleWindow(WindowId id) {
    // Both branches of the conditional must have the same type, so the result of Show is cast to
    // void.
    WinMgr::IsActive(id) ? WinMgr::Hide(id) : static_cast<void>(WinMgr::Show(id));
}

void ShowRewardsWithoutLeague() {
    // The league is reset before the window opens, so that the window meets a player without one.
    LeagueMgr::ResetLeague();
    WinMgr::ShowLeagueBonusWin({}, {});
}

void ShowRewardsInLeague() {
    LeagueMgr::JoinLeague(3, 2, 0, false);
    std::vector<VictoryReward> rewards = {{"FOOD", 300}, {"GOLD", 4000}};
    // Oil is added only if the game would show it, so the window has two or three rewards.
    if (Util::ShouldShowOil(true)) rewards.push_back({"OIL", 50});
    WinMgr::ShowLeagueBonusWin({}, rewards);
}

// The buttons appear in this order. The text is the label and also the name of the button and its
// tap.
constexpr Cheat CHEATS[] = {
    {"Toggle God Mode", Main::ToggleGodMode, false},
    {"Map editor", [] { LayoutEditor::StartMapEditorMode(false, false); }, false},
    {"Nation Select", [] { WinMgr::ShowNationSelect(false); }},
    {"World Editor", WorldEditorWinController::Toggle},
    {"Combat Test", CombatTestWinController::Toggle},
    {"Defense Login", WinMgr::ToggleAttackHistoryLoginWin},
    {"Replays", WinMgr::ToggleReplays},
    {"ClanInfo", [] { ToggleWindow(WindowId::clanInfoWin); }},
    {"Toggle 60 FPS", [] { engine::App::SetFramesPerSecond(engine::App::FramesPerSecond() > 30 ? 30 : 60); }, false},
    {"Credits", WinMgr::ShowCreditsWin},
    {"Unit Test", UnitTestWinController::Open},
    {"Dock No League", ShowRewardsWithoutLeague},
    {"Dock In League", ShowRewardsInLeague},
};

const TerminalCommands CHEAT_COMMANDS = {
    {"cheats", "cheats", "open or close the window of cheats",
     [](Terminal&, const auto&) { DebugWinController::Toggle(); }},
};

}  // namespace

void DebugWinController::Toggle() {
    if (auto* window = DeveloperWindow<DebugWinController>("DebugWin"))
        WinMgr::SetActiveAnimated(&window->Object(), !window->IsShown());
}

void DebugWinController::Init() {
    WindowController::Init();
    for (const Cheat& cheat : CHEATS) {
        engine::SceneObject& entry = *button->Clone(buttonGrid.Get());
        entry.SetName(cheat.text);
        entry.FindDescendant("label")->GetComponent<engine::Label>()->SetText(cheat.text);
        // The reference to the entry stays valid after the loop, because CHEATS lives as long as
        // the program.
        Util::OnTap(&entry, cheat.text, [this, &cheat] {
            // Closes first, so that the window is already on its way out when the cheat opens
            // another.
            if (cheat.hidesWindow) Close();
            cheat.onClick();
        });
        entry.SetActive(true);
    }
}

}  // namespace game
