/*
 * Draws one tile of road to match its neighbours and carries a level-up from one tile to all
 * others. Most changes only mark a tile dirty and wake it; its next SimTick then looks at the
 * cells around it and picks a picture. A move marks the tiles around both the old and the new
 * place. A level-up first stores the new level with the player, then lifts or lowers every other
 * living road to it, while flags stop the upgrades made on the way from starting the same work
 * again.
 */
#include "world/roads/RoadHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/SleepingEntities.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/roads/RoadMgr.h"
#include "world/roads/TollMgr.h"
#include "world/walls/UtilWalls.h"

namespace game {

namespace {

constexpr const char* CORNER = "corner";       // a part of its picture
constexpr float SECONDS_BEFORE_UPDATE = 0.5f;  // while a purchase changes many roads

// In the order in which the names of the pictures list them.
struct RoadDirection {
    const char* name;
    int dx, dy;
};
constexpr RoadDirection ROAD_DIRECTIONS[] = {{"ne", 1, 0}, {"nw", 0, 1}, {"se", 0, -1}, {"sw", -1, 0}};

bool s_firstOnLevelUp = false;  // the first tile of a level-up notes the new level

int GetPlayerRoadLevel() {
    return static_cast<int>(Main::pm()->attribs.GetNumber(PlayerModel::ROAD_LEVEL));
}

}  // namespace

void RoadHelper::Reset() {
    // The glow is ended here too, so a reused tile doesn't keep the sprite of its last use.
    m_dirty = m_occupied = m_levelingUp = false;
    EndRoadBuffMode();
}

void RoadHelper::OnAddedToSimulation() {
    ShowUnconnected();
    DrawSoon();
}

void RoadHelper::OnRemovedFromSimulation() {
    EndRoadBuffMode();
    RoadMgr::OnRoadRemoved(ec);
}

void RoadHelper::SimTick() {
    // The mark is cleared before drawing, so a request that arrives while drawing is kept for the
    // next step.
    if (std::exchange(m_dirty, false)) _UpdateDisplayRoad();
}

std::string RoadHelper::StateOf(const std::string& directions) const {
    // A level below 1 counts as 1, so an unconnected tile at level 0 shows "level_1_none".
    return "level_" + std::to_string(std::max(1, ec.GetLevel())) + "_" + directions;
}

void RoadHelper::ShowState(const std::string& directions, bool closesSquare) {
    if (!ec.display) return;
    // The corner is an extra layer, shown only if this level has a picture for it. In all other
    // cases it is removed, or it would remain after a neighbour has left.
    if (closesSquare && ec.display->HasState(StateOf(CORNER)))
        ec.display->changeState(CORNER, StateOf(CORNER), {.releasePreviousGroup = false});
    else
        ec.display->RemoveCurrentState(CORNER);
    ec.display->changeState(StateOf(directions));
}

void RoadHelper::DrawSoon() {
    m_dirty = true;
    SleepingEntities::WakeUp(ec);
}

void RoadHelper::_UpdateDisplayRoad() {
    // A dead or unplaced tile keeps the picture it has, as its position says nothing about
    // neighbours.
    if (ec.IsDead() || !ec.IsPositionValid()) return;
    std::string directions;
    // On a level 2 tile, roads at (1, 0) and (-1, 0) give "ne_sw" and so the state
    // "level_2_ne_sw".
    for (const RoadDirection& direction : ROAD_DIRECTIONS)
        if (HasAdjacentRoad(direction.dx, direction.dy))
            directions += (directions.empty() ? "" : "_") + std::string(direction.name);
    // Grass would show in the middle of four roads in a square: the one below the others covers it.
    ShowState(directions.empty() ? "none" : directions,
              HasAdjacentRoad(1, 0) && HasAdjacentRoad(0, 1) && HasAdjacentRoad(1, 1));
}

engine::Vector3 RoadHelper::Beside(engine::Vector3 origin, int dx, int dy) const {
    // One step is the tile's own box, so dx and dy count whole tiles whatever the size of a grid
    // cell.
    const engine::Vector3 box = ec.isobody->box();
    return origin + engine::Vector3(box.x * static_cast<float>(dx), box.y * static_cast<float>(dy));
}

bool RoadHelper::HasAdjacentRoad(int dx, int dy) const {
    const EntityController* road =
        Util::GetFirstBuildingByTagByLocation(TagEnum::road, Beside(ec.isobody->position(), dx, dy));
    // A destroyed road may still stand in its cell, but neighbours no longer join to it.
    return road && !road->IsDead();
}

void RoadHelper::DelayedUpdateDisplay() {
    // The callback holds a reference and tests it, because the road may be gone when the wait
    // ends.
    Util::WaitSeconds(SECONDS_BEFORE_UPDATE, [road = engine::Ref(&ec)] {
        if (road) road->Get<RoadHelper>()->DrawSoon();
    });
}

void RoadHelper::ForcedUpdateDisplay(bool updateAdjacentTiles) {
    // Draws at once instead of with the next SimTick, and has the neighbours forced in the same
    // way.
    _UpdateDisplayRoad();
    if (updateAdjacentTiles && ec.isobody) UpdateAllAdjacentTiles(ec.isobody->position(), true);
}

void RoadHelper::UpdateAllAdjacentTiles() {
    if (ec.isobody) UpdateAllAdjacentTiles(ec.isobody->position(), false);
}

void RoadHelper::UpdateAllAdjacentTiles(engine::Vector3 position, bool forceUpdate) {
    // A tile that was just bought has no old place, so there are no neighbours to refresh.
    if (position == IsoBody::NOT_PLACED_POSITION) return;
    UpdateRoadAt(0, 0, position, forceUpdate);
    UpdateRoadAt(1, 0, position, forceUpdate);
    UpdateRoadAt(0, 1, position, forceUpdate);
    UpdateRoadAt(-1, 0, position, forceUpdate);
    UpdateRoadAt(0, -1, position, forceUpdate);
    UpdateRoadAt(-1, -1, position, forceUpdate);  // it may close a square with this one
}

void RoadHelper::UpdateRoadAt(int dx, int dy, engine::Vector3 origin, bool forceUpdate) const {
    Util::UpdateWallAt(Beside(origin, dx, dy), forceUpdate, TagEnum::road);
}

void RoadHelper::StartRoadBuffMode(float) {
    // A tile that already glows is left alone; a second sprite would overwrite the reference to
    // the first, which could then no longer be dismissed.
    if (roadBuffSprite || !ec.Object().IsActiveSelf() || !ec.isobody) return;
    roadBuffSprite = EntityFactory::createSpriteByConfig("road_glow");
    if (!roadBuffSprite) return;
    roadBuffSprite->SetName("road_glow");
    roadBuffSprite->SetActive(true);
    // Over the roads, behind all that stands on the ground.
    const engine::Vector3 depth{0, 0, Display::GetLayerDepth(Display::LAYER_FOOTPRINT)};
    roadBuffSprite->SetPosition(IsoTransform::iso2Screen(ec.isobody->position()) + depth);
}

void RoadHelper::EndRoadBuffMode() {
    if (roadBuffSprite) EntityFactory::DismissSprite(*roadBuffSprite);
    roadBuffSprite = nullptr;
}

void RoadHelper::Select() {
    Util::ShowRoadCircuit();
}

void RoadHelper::Unselect() {
    Util::HideRoadCircuit();
}

void RoadHelper::OnMoveStart(bool showRoadCircuit) {
    ShowUnconnected();
    // Kept until OnMoveComplete, because by then the body holds the new place and the old
    // neighbours couldn't be found.
    if (ec.isobody) m_moveStartLocation = ec.isobody->position();
    if (showRoadCircuit) Util::HideRoadCircuit();
}

void RoadHelper::OnMoveComplete(const MoveEnd& end) {
    if (!ec.isobody) return;
    // The old neighbours have to drop their joint to this tile, and the new ones have to gain one.
    UpdateAllAdjacentTiles(m_moveStartLocation, false);
    UpdateAllAdjacentTiles(ec.isobody->position(), false);
    if (end.hideRoadCircuit) Util::HideRoadCircuit();
    if (GlobalVars::inMapEditorMode) {
        // In the map editor the pictures change at once, without waiting for a simulation step.
        _UpdateDisplayRoad();
        UpdateAllAdjacentTiles(ec.isobody->position(), true);
    }
    if (end.saveEntity) Main::UpdateEntity(ec);
    DrawSoon();
    RoadMgr::CheckConnectionsSoon();
}

void RoadHelper::OnLevelUp(bool) {
    // Stops a tile that RaiseOtherRoads is upgrading, or that is raising the others itself, from
    // starting another round.
    if (m_levelingUp) return;
    if (!std::exchange(s_firstOnLevelUp, true)) {
        // Has to be stored before RaiseOtherRoads, which reads this value as the level that all
        // tiles must reach.
        Main::pm()->attribs.Set(PlayerModel::ROAD_LEVEL, std::to_string(ec.GetLevel()));
        TollMgr::ResetHarvestTime();
        Main::SavePlayerModel();
    }
    m_levelingUp = true;
    RaiseOtherRoads();
    s_firstOnLevelUp = m_levelingUp = false;
    // Closes the network's upgrade; further calls return early until another one starts.
    RoadMgr::FinishRoadUpgrade();
    RoadMgr::CheckConnectionsSoon();  // they are worth more now
}

// Iterates over a copy, because each upgrade calls back into this class.
void RoadHelper::RaiseOtherRoads() {
    // References, not plain pointers: a road that disappears during the loop then reads as null
    // and is skipped.
    std::vector<engine::Ref<EntityController>> roads;
    for (const engine::Ref<EntityController>& road : TagQuery::All(TagEnum::road)) roads.push_back(road);
    for (const engine::Ref<EntityController>& road : roads) {
        if (!road || road->IsDead() || !road->Get<RoadHelper>()) continue;
        const int wanted = GetPlayerRoadLevel(), level = road->GetLevel();
        if (level < wanted) {
            // Keeps the upgraded tile from raising the others in turn, as this loop reaches them all.
            auto* tile = road->Get<RoadHelper>();
            const bool wasLevelingUp = std::exchange(tile->m_levelingUp, true);
            // Ends at the wanted level or when an upgrade brings no gain. From 1 to 3 it upgrades
            // twice; if the second call leaves the level at 2, the loop stops there instead of
            // running forever.
            for (int before = -1; road->GetLevel() < wanted && road->GetLevel() != before;) {
                before = road->GetLevel();
                road->InstantUpgrade();
            }
            // Restores the old value instead of clearing it, since this tile may be inside its own
            // OnLevelUp.
            tile->m_levelingUp = wasLevelingUp;
        } else if (level > wanted) {
            // A tile above the player's level is set back to it without an upgrade, so the network
            // keeps one common level.
            DBG::Log("road_level_mismatch road={0} player={1}", level, wanted);
            road->SetLevel(wanted);
        }
    }
}

REGISTER_HELPER(RoadHelper, RoadHelperConfig);

}  // namespace game
