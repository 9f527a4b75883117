#include "ui/HudWinController.h"

#include "app/Main.h"
#include "config/TagQuery.h"
#include "core/NumericFormatter.h"
#include "core/RVGStringUtil.h"
#include "engine/Pending.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/ActionWinController.h"
#include "ui/DetailsWinController.h"
#include "ui/ExtensionsWidgets.h"
#include "ui/UIMarkup.h"
#include "ui/WinMgr.h"
#include "ui/WindowTypes.h"
#include "world/UtilWorldQueries.h"

// Which parts of it show, and what they say.
namespace game {
namespace {

// From which age on a part of the HUD is there.
struct HudPart {
    engine::Bound<engine::SceneObject> HudWinController::*part;
    int32_t firstAge;
    WindowId window;  // that it opens; COUNT: none
};
constexpr HudPart HUD_PARTS[] = {
    {&HudWinController::shieldWin, 3, WindowId::COUNT},
    {&HudWinController::trophiesWin, 3, WindowId::COUNT},
    {&HudWinController::combatLogButton, 2, WindowId::attackHistoryWin},
    {&HudWinController::leaderboardButton, 3, WindowId::leaderboardWin},
    {&HudWinController::editorButton, 3, WindowId::COUNT},
};
// Once the first steps are done.
constexpr HudPart LATER_PARTS[] = {
    {&HudWinController::inventoryButton, 0, WindowId::COUNT},
    {&HudWinController::settingsButton, 0, WindowId::settingsWin},
    {&HudWinController::marketButton, 0, WindowId::marketWin},
    {&HudWinController::attackButton, 0, WindowId::combatSelectWin},
};

// A button without its window would only disappoint.
bool IsWindowBuilt(WindowId window) {
    PENDING("HUD: the layout editor and the inventory have their buttons, which show with them");
    return window != WindowId::COUNT && WindowTypes::Get(window).take;
}

bool CanShowHudPart(const HudWinController& hud, const HudPart& part) {
    const bool isFigure =
        part.part == &HudWinController::shieldWin || part.part == &HudWinController::trophiesWin;
    return (hud.*part.part).Get() && (isFigure || IsWindowBuilt(part.window));
}

}  // namespace

void HudWinController::Reset() {
    Object::SetActive(true);
}

}  // namespace game
