/*
 * Draws a wall piece to suit its neighbours and derives the shape by which movement around it is
 * judged. Ordinary requests set a flag and wake the piece, and the next SimTick does the work; the
 * forced way draws at once. The type is set only by a drawing, so whatever moves or removes a
 * piece must also have the places around it redrawn.
 */
#include "world/walls/WallHelper.h"

#include <algorithm>
#include <string>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/paths/FloodSearchManager.h"
#include "config/settings/GlobalVars.h"
#include "core/flow/UtilWaits.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/SleepingEntities.h"
#include "world/grid/UtilGrid.h"
#include "world/walls/UtilWalls.h"

namespace game {

namespace {

constexpr float SECONDS_BEFORE_WALL_UPDATE = 0.5f;  // while a purchase changes many pieces

// By the neighbours that are there: 1 for that at +x, 2 at +y, 4 at -x, 8 at -y.
constexpr WallType WALL_TYPES[] = {
    WallType::NONE, WallType::NONE, WallType::NONE, WallType::S, WallType::NONE, WallType::NE,
    WallType::E,    WallType::NW_T, WallType::NONE, WallType::W, WallType::NW,   WallType::NE_T,
    WallType::N,    WallType::SE_T, WallType::SW_T, WallType::X,
};

// A gate draws its own side.
bool NeedsStretch(const EntityController* neighbour) {
    return neighbour && !neighbour->IsGate();
}

}  // namespace

void WallHelper::OnAddedToSimulation() {
    ShowState(ec.GetLevel(), "none");
    m_weakening.Reset();
}

void WallHelper::SimTick() {
    if (std::exchange(m_dirty, false)) _UpdateDisplayWall();
    m_weakening.Tick();
}

void WallHelper::OnDeath() {
    // The neighbours look around again when they redraw; GetAdjacentWall leaves out dead pieces,
    // so they lose their stretch to this one and change their type.
    UpdateAllAdjacentTiles();
    DrawSoon();
    ec.OnWallDeath();
    FloodSearchManager::DirtyAllLandmarks();
    StopWeakened();
}

// The walls of a bastion beside it take on its level.
void WallHelper::OnLevelUp(bool) {
    UpdateAllAdjacentTiles(ec.isobody->position(), false, TagEnum::bastion);
}

bool WallHelper::PlacementAllowed() const {
    const Util::AdjacentWalls neighbours = Util::GetAdjacentWalls(ec, false);
    const auto gate = std::ranges::find_if(neighbours, [](const auto* other) { return other && other->IsGate(); });
    if (gate == neighbours.end()) return true;
    const auto [x, y] = Util::WALL_DIRECTIONS[gate - neighbours.begin()];
    const auto holdsWall = [this](int dx, int dy) {
        return Util::GetFirstBuildingByTagByLocation(TagEnum::wall, Util::GetAdjacentPoint(dx, dy, ec)) != nullptr;
    };
    // For a gate at (1, 0) these are the places (1, 1) and (1, -1). A wall on either would already
    // join the gate along y, and this piece would add a joint along x.
    return !holdsWall(x + y, y + x) && !holdsWall(x - y, y - x);  // the gate's two flanks
}

// A part of a bastion looks like the first wall that joins it.
int WallHelper::GetShownLevel(const Util::AdjacentWalls& neighbours) const {
    // The neighbours are tried in the order +x, +y, -x, -y. If the first one found is itself part
    // of a group, the wall level of its parent counts. With no neighbour the level is 0, which
    // ShowState raises to 1.
    if (!ec.GetGroupChild().isChild) return ec.GetLevel();
    for (const EntityController* other : neighbours) {
        if (!other) continue;
        const GroupChild& member = other->GetGroupChild();
        return member.isChild && member.parent ? member.parent->GetWallLevel() : other->GetLevel();
    }
    return 0;
}

void WallHelper::ShowState(int level, std::string_view sides) {
    // Level 3 with a stretch towards +x gives the state "level_3_ne".
    if (ec.display) ec.display->changeState("level_" + std::to_string(std::max(1, level)) + "_" + std::string(sides));
}

void WallHelper::DrawSoon() {
    m_dirty = true;
    // The flag is read only in SimTick, and a piece may have gone to sleep while it was idle.
    SleepingEntities::WakeUp(ec);
}

void WallHelper::_UpdateDisplayWall() {
    if (ec.IsDead() || !ec.IsPositionValid()) return;
    const Util::AdjacentWalls neighbours = Util::GetAdjacentWalls(ec, false);
    if (ec.display && ec.display->IsHidden()) ec.display->Show();  // a gate that is shown is drawn anew
    const bool ne = NeedsStretch(neighbours[0]), nw = NeedsStretch(neighbours[1]);
    ShowState(GetShownLevel(neighbours), ne && nw ? "ne_nw" : ne ? "ne" : nw ? "nw" : "none");
    // Each neighbour sets the bit of its index, so the order of WALL_DIRECTIONS and that of the
    // table must agree. Neighbours at +x and -x give 1 + 4 = 5, which is NE, a run along x. Gates
    // count here, though no stretch is drawn to them.
    size_t present = 0;
    for (size_t i = 0; i < neighbours.size(); ++i)
        if (neighbours[i]) present |= 1u << i;
    m_wallType = WALL_TYPES[present];
}

void WallHelper::DelayedUpdateDisplay() {
    // The piece may be gone when the wait ends, so the callback holds a Ref and tests it. It only
    // sets the flag, so several waits that end before the same step cause one drawing.
    Util::WaitSeconds(SECONDS_BEFORE_WALL_UPDATE, [wall = engine::Ref(&ec)] {
        if (wall) wall->Get<WallHelper>()->DrawSoon();
    });
}

void WallHelper::ForcedUpdateDisplay(bool updateAdjacentTiles) {
    _UpdateDisplayWall();
    if (updateAdjacentTiles) UpdateAllAdjacentTiles(ec.isobody->position(), true);
}

void WallHelper::UpdateAllAdjacentTiles() {
    UpdateAllAdjacentTiles(ec.isobody->position());
}

void WallHelper::UpdateAllAdjacentTiles(engine::Vector3 position, bool forceUpdate, TagEnum tag) {
    Util::UpdateWallsAround(ec, position, forceUpdate, tag);
}

void WallHelper::OnMoveStart(bool) {
    // While it is being moved the piece shows just its post, as its old stretches would point at
    // nothing.
    ShowState(ec.GetLevel(), "none");
    m_moveStartLocation = ec.isobody->position();
}

void WallHelper::OnMoveComplete(const MoveEnd& end) {
    // Without this the pieces at the old place would keep their stretches towards the one that
    // left.
    UpdateAllAdjacentTiles(m_moveStartLocation);
    UpdateAllAdjacentTiles();
    if (GlobalVars::inMapEditorMode)
        ForcedUpdateDisplay(true);
    else
        DrawSoon();
    if (end.saveEntity) Main::UpdateEntity(ec);
}

REGISTER_HELPER(WallHelper, WallHelperConfig);

}  // namespace game
