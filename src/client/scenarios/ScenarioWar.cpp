/*
 * Taps a player's base on the war's map for a script. TapBase finds the base by the player's name,
 * turns its position in the world into a pixel, and touches it unless something else would take
 * the touch.
 */
#include "app/MainContext.h"
#include "client/scenarios/Scenario.h"
#include "client/scenarios/ScenarioScript.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touches.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WorldWarDotController.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/manager/WinMgr.h"

// The war's map.
namespace client {
namespace {

game::WorldWarDotController* FindBaseOf(const std::string& player) {
    // Can be null; then nobody's base is found and TapBase fails.
    const game::WorldWarWinController* map = game::WinMgr::worldWarWin(game::Load::Never);
    for (const game::WorldWarDot& dot : game::WorldWarMgr::GetPlayers())
        if (map && dot->clanMember.id.name == player) return map->GetDotController(*dot);
    return nullptr;
}

engine::Task TapBase(Scenario& scenario, Words words) {
    const game::WorldWarDotController* base = FindBaseOf(words[1]);
    if (!base) co_return scenario.Fail("that player has no base on the war's map");
    const engine::Vector2 pixel = game::Main::Context().wwCamera->WorldToScreen(base->Object().Position());
    const engine::SceneObject* hit = engine::Touches::HitAt(engine::Canvas::PixelToPoint(pixel));
    // Either nothing or the base's own "dotInfo" may be hit. Any other widget would take the
    // touch, so the command fails and names it.
    if (hit && hit->Name() != "dotInfo") co_return scenario.Fail("the base is covered by \"" + hit->Name() + "\"");
    co_await Scenario::Touch(pixel, Scenario::FINGER_SECONDS);
}

const Commands WAR_COMMANDS = {{"tap-base PLAYER", TapBase}};

}  // namespace
}  // namespace client
