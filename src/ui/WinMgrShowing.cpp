/*
 * Defines the operations that open windows by expanding the list in Showing.inc. Each SHOW entry
 * becomes a function that fetches its window and hands it to Open, together with step bits and a
 * piece of code that fills the window. A LATER entry becomes a function that only logs its name.
 * The header expands the same list into declarations, so a change to an entry there affects both.
 */
#include "ui/WinMgrShowing.h"

#include "app/Main.h"
#include "core/DBG.h"
#include "engine/Pending.h"
#include "liveops/EventCompleteWinController.h"
#include "liveops/EventPassInfoWinController.h"
#include "liveops/VIPWinController.h"
#include "presentation/AudioMgr.h"
#include "presentation/GameInputArbitrator.h"
#include "progression/CollectionsWinController.h"
#include "progression/MasteryWinController.h"
#include "progression/ResearchClaimWinController.h"
#include "progression/WonderReplaceWinController.h"
#include "services/OptInWinController.h"
#include "services/ProfileWinController.h"
#include "services/TermsOfServiceWinController.h"
#include "social/AllianceMessageWinController.h"
#include "ui/ArchiveInventoryWinController.h"
#include "ui/BuffsListController.h"
#include "ui/ComingSoonAgeWinController.h"
#include "ui/EncyclopediaWinController.h"
#include "ui/InfoWinController.h"
#include "ui/InfoWinTradeItemController.h"
#include "ui/LevelUpWinController.h"
#include "ui/PickNameWinController.h"
#include "ui/UpgradeWinController.h"
#include "ui/VaultWinController.h"
#include "ui/WinMgrHiding.h"
#include "ui/WinMgrQueries.h"
#include "world/UtilItemKinds.h"

namespace game::WinMgr {
namespace {

// Each step is a bit of its own, so steps combine with |: CLOSE_OTHERS | HIDE_CITY is 1 + 8 = 9.
// OVER_OTHERS is 0 and stands for no extra step.
enum ShowSteps : uint8_t {
    OVER_OTHERS = 0,
    CLOSE_OTHERS = 1,
    DROP_INPUT = 2,
    ASK_FIRST = 4,
    HIDE_CITY = 8,
    IF_LOADED = 16,
    IF_OPEN = 32,
    SHOWS_ITSELF = 64
};

constexpr Load HowToLoad(int steps) {
    // Entries that only address an existing window must not load one.
    return steps & (IF_LOADED | IF_OPEN) ? Load::Never : Load::IfNeeded;
}

// Carries out the steps in a fixed order, whatever order the entry names them in. The ask code
// runs once at most, either before the window shows or after it.
template <class Window, class Ask>
void Open(Window* window, int steps, const Ask& ask) {
    if (!window) return;
    if (steps & (IF_LOADED | IF_OPEN)) {
        // IF_LOADED reaches a hidden window too, while IF_OPEN needs it to be active. Neither
        // shows the window or closes others.
        if (steps & IF_LOADED || window->Object().IsActiveSelf()) ask(*window);
        return;
    }
    if (steps & CLOSE_OTHERS) CloseUIs(true, true);
    if (steps & DROP_INPUT) GameInputArbitrator::OnOpenWindow();
    // A refusal keeps the window from showing, but the steps above have already happened: others
    // are closed and input is dropped if the entry said so.
    if (steps & ASK_FIRST && !ask(*window)) return;
    if (steps & HIDE_CITY) Main::SetMainCameraRender(false);
    if (!(steps & SHOWS_ITSELF)) SetActiveAnimated(&window->Object(), true);
    // Here the window is already up, so the result of ask no longer matters.
    if (!(steps & ASK_FIRST)) ask(*window);
}

PENDING("windows: those that Showing.inc opens LATER");
void SayNotBuilt(const char* operation) {
    DBG::Log("[UI] {0}: what it opens isn't built yet", DBG::INFO, DBG::Main, operation);
}

}  // namespace

// The ask code sees the window as win and the operation's parameters by reference, which is valid
// because Open calls it before returning. It counts as agreement unless it returns false itself.
#define SHOW(operation, parameters, window, steps, ask)                \
    void operation parameters {                                        \
        Open(window(HowToLoad(steps)), steps, [&](auto& win) -> bool { \
            ask;                                                       \
            return true;                                               \
        });                                                            \
    }
#define LATER(operation, parameters, window, steps, ask) \
    void operation parameters {                          \
        SayNotBuilt(#operation);                         \
    }
#include "ui/Showing.inc"

void ShowTOSWin(const Action& onAccept) {
    // If the window can't be shown, the terms count as accepted, so the caller's sequence doesn't
    // stop here.
    Show(WindowId::tosWin) ? tosWin()->Show(onAccept) : onAccept();
}

bool ShowVipStore() {
    VIPWinController* window = vipWin();
    return window && window->ShowVipStore();
}

bool IsEncyclopediaWinActive(int topic) {
    // The topic is read only once the window is known to be active.
    return IsActive(WindowId::EncyclopediaWin) && EncyclopediaWin()->Topic == topic;
}

}  // namespace game::WinMgr
