/*
 * Defines the operations that open windows or tell them something, one for each row of
 * Showing.inc. The SHOW macro turns a row into a function that fetches its window and passes it to
 * Open with a set of steps and a piece of code, the ask. Open takes the steps in a fixed order.
 * Operations that don't fit this pattern are written out at the end.
 */
#include "ui/manager/WinMgrShowing.h"

#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "liveops/events/windows/EventCompleteWinController.h"
#include "liveops/events/windows/EventPassInfoWinController.h"
#include "liveops/expeditions/windows/ExpeditionWinController.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/quests/windows/AchieveGoalsWinController.h"
#include "liveops/store/windows/VIPWinController.h"
#include "player/nations/windows/NationSelectWinController.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/armory/windows/ResearchClaimWinController.h"
#include "progression/armory/windows/ResearchWinController.h"
#include "progression/collections/windows/CollectionsWinController.h"
#include "progression/university/windows/MasteryWinController.h"
#include "progression/wonders/windows/WonderReplaceWinController.h"
#include "services/platform/windows/OptInWinController.h"
#include "services/platform/windows/TermsOfServiceWinController.h"
#include "services/settings/windows/ProfileWinController.h"
#include "social/alliance/windows/AllianceMessageWinController.h"
#include "social/laws/windows/CityHallWinController.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/info/BuffsListController.h"
#include "ui/info/EncyclopediaWinController.h"
#include "ui/info/InfoWinController.h"
#include "ui/info/InfoWinTradeItemController.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/popups/PickNameWinController.h"
#include "ui/speedups/ShowMeWinController.h"
#include "ui/speedups/SpeedUpUseController.h"
#include "world/items/windows/ArchiveInventoryWinController.h"
#include "world/rules/UtilItemKinds.h"
#include "world/upgrades/windows/ComingSoonAgeWinController.h"
#include "world/upgrades/windows/LevelUpWinController.h"
#include "world/upgrades/windows/UpgradeWinController.h"
#include "world/upgrades/windows/VaultWinController.h"

namespace game::WinMgr {
namespace {

// Bits to be combined in a row. IF_LOADED and IF_OPEN turn it into a mere message to the window,
// and the other steps are then ignored.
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

// A message must not load its window: IF_OPEN gives Never, while CLOSE_OTHERS | ASK_FIRST, which
// is 5, gives IfNeeded.
constexpr Load HowToLoad(int steps) {
    return steps & (IF_LOADED | IF_OPEN) ? Load::Never : Load::IfNeeded;
}

template <class Window, class Ask>
void Open(Window* window, int steps, const Ask& ask) {
    if (!window) return;
    if (steps & (IF_LOADED | IF_OPEN)) {
        // IF_LOADED reaches a hidden window too, IF_OPEN needs it active. What ask returns doesn't
        // matter here.
        if (steps & IF_LOADED || window->Object().IsActiveSelf()) ask(*window);
        return;
    }
    if (steps & CLOSE_OTHERS) CloseUIs(true, true);
    if (steps & DROP_INPUT) GameInputArbitrator::OnOpenWindow();
    // A refusal comes after the steps above, so what they closed stays closed. It comes before the
    // city is hidden, which would otherwise stay dark without a window over it.
    if (steps & ASK_FIRST && !ask(*window)) return;
    if (steps & HIDE_CITY) Main::SetMainCameraRender(false);
    // With SHOWS_ITSELF, ask has to activate the window.
    if (!(steps & SHOWS_ITSELF)) SetActiveAnimated(&window->Object(), true);
    if (!(steps & ASK_FIRST)) ask(*window);
}

}  // namespace

// The ask is pasted into the lambda and can use win and the operation's parameters. It may return
// false to refuse, which counts only with ASK_FIRST; running to its end means true. Parameters are
// captured by reference, so an ask that stores a callback for later must copy what it needs.
#define SHOW(operation, parameters, window, steps, ask)                \
    void operation parameters {                                        \
        Open(window(HowToLoad(steps)), steps, [&](auto& win) -> bool { \
            ask;                                                       \
            return true;                                               \
        });                                                            \
    }
#include "ui/manager/Showing.inc"

// If the window can't be shown, onAccept runs at once, so that what waits for it goes on.
void ShowTOSWin(const Action& onAccept) {
    Show(WindowId::tosWin) ? tosWin()->Show(onAccept) : onAccept();
}

// False without the window, else the window's own answer.
bool ShowVipStore() {
    VIPWinController* window = vipWin();
    return window && window->ShowVipStore();
}

// The check for being open comes first, so the window is fetched only when it is there.
bool IsEncyclopediaWinActive(int topic) {
    return IsActive(WindowId::EncyclopediaWin) && EncyclopediaWin()->Topic == topic;
}

}  // namespace game::WinMgr
