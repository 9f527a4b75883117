/*
 * Moves the camera and the selection of the war's map for guided sequences. FocusWarBase turns a
 * word into a base, the base into its dot on the map, and zooms to that. The windows are asked for
 * with Load::Never, and when the map isn't there the focus and clear steps do nothing.
 */
#include "social/war/windows/WarGuideSteps.h"

#include <algorithm>

#include "presentation/camera/PerspectiveCameraHelper.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarDotController.h"
#include "social/war/windows/WorldWarHudController.h"
#include "social/war/windows/WorldWarWinController.h"

namespace game::WarGuideSteps {
namespace {

const WorldWarDotData* FindBase(std::string_view target, const WorldWarWinController& map) {
    const auto firstOther = [](const WorldWarMgr::Dots& side) -> const WorldWarDotData* {
        // The player is skipped, so "ally" means somebody else, and a side with nobody else gives
        // null.
        const auto found = std::ranges::find_if(side, [](const WorldWarDot& dot) { return !dot->IsPlayer(); });
        return found == side.end() ? nullptr : found->get();
    };
    if (target == "self") return WorldWarMgr::GetMyDotData();
    if (target == "ally") return firstOther(WorldWarMgr::GetGoodGuys());
    if (target == "enemy") return firstOther(WorldWarMgr::GetBadGuys());
    if (target == "spyTarget") return WorldWarMgr::GetMySpyTarget();
    // An unknown word ends here as null, like a map without a recommended base.
    const WorldWarDotController* recommended = target == "recommended" ? map.recommendedDotController() : nullptr;
    return recommended ? recommended->GetDot() : nullptr;
}

}  // namespace

void ZoomOutWarMap() {
    GameInputArbitrator::GetWWCameraHelper().CenterOnPosition({-1, -1, -50}, {});
}

void FocusWarBase(std::string_view target) {
    WorldWarWinController* map = WinMgr::worldWarWin(Load::Never);
    const WorldWarDotData* base = map ? FindBase(target, *map) : nullptr;
    WorldWarDotController* dot = base ? map->GetDotController(*base) : nullptr;
    if (!dot) return;
    // Zooming to the selected base with ZoomToDot would unselect it, so that base has its own
    // call.
    map->GetSelectedDotController() == dot ? map->ZoomToSelectedDot() : map->ZoomToDot(*base);
}

void ClearWarBaseSelection() {
    WorldWarWinController* map = WinMgr::worldWarWin(Load::Never);
    // Without a selection the HUD's swap window is left alone too.
    if (!map || !map->GetSelectedDotController()) return;
    map->ClearSelection();
    if (WorldWarHudController* hud = WinMgr::worldWarHud(Load::Never)) hud->HideSwapWin();
}

}  // namespace game::WarGuideSteps
