/*
 * Supplies a bastion's slowing figures, decides whether it may stand next to the gates around it,
 * and keeps nearby walls up to date when it moves. The placement check collects the gates in and
 * beside the bastion's cells and works out which neighbours each gate would then have. A move has
 * two halves that share the start position: the first takes the bastion off the grid and the
 * second refreshes the walls at both places, so the start must come before the completion.
 */
#include "battle/defences/BastionHelper.h"

#include <algorithm>

#include "battle/defences/DefenceRules.h"
#include "config/settings/GlobalVars.h"
#include "presentation/display/IsoBody.h"
#include "ui/info/InfoBarData.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/grid/UtilGrid.h"
#include "world/walls/UtilWalls.h"

namespace game {

int BastionHelper::GetSlow() const {
    return ec.GetStats().Get(TagEnum::SLOW);
}

// A standing bastion slows nobody; the effect begins once it is dead.
bool BastionHelper::ShouldSlow() const {
    return ec.IsDead();
}

float BastionHelper::GetRange() const {
    return static_cast<float>(ec.GetStats().Get(TagEnum::RANGE));
}

int BastionHelper::GetWallLevel() const {
    return ec.GetStats().Get(TagEnum::LEVEL_BASTION_WALL);
}

// --- placing and moving

// The gates behind it don't matter: there the bastion is open.
bool BastionHelper::PlacementAllowed() const {
    const CellRange cells = World::GetEntityExtents(ec);
    const TagEnum facing = ec.GetOrientation();
    const bool isTurned = facing == TagEnum::n || facing == TagEnum::s || facing == TagEnum::e || facing == TagEnum::w;
    // Widens the search by one cell on each side but the open one. For a bastion on cells 4 to 6
    // both ways that faces n, x runs from 4 to 7 and y from 3 to 7. With any other orientation all
    // margins are 0.
    const auto margin = [&](TagEnum openWhen) { return isTurned && facing != openWhen ? 1 : 0; };
    const auto gates = World::GetAllInSquareAreaOfType(cells.startx - margin(TagEnum::n),
                                                       cells.endx + margin(TagEnum::s), cells.endy + margin(TagEnum::e),
                                                       cells.starty - margin(TagEnum::w), TagEnum::gate_base);
    return std::ranges::all_of(gates->List, [this](const auto& gate) { return !gate || CanPlaceNearGate(*gate); });
}

// The bastion isn't on the grid while it is being placed, so its cells and wall pieces are checked first.
const EntityController* BastionHelper::FindNeighbourOfGate(const EntityController& gate, int x, int y) const {
    const engine::Vector2 point = Util::GetAdjacentPoint(x, y, gate).XY();
    for (const auto& member : ec.GetGroupObjects())
        if (member && member->HasTag(TagEnum::bastion_wall) &&
            (ec.isobody->position() + member->isobody->position()).XY() == point)
            return member.Get();
    // The bastion's own cells count as the bastion itself, which lets CanPlaceNearGate refuse a
    // gate that would touch it.
    for (engine::Vector2 cell : ec.GetBlockedCoordinates())
        if (World::WorldPosToGamePos({cell, 0}).XY() == point) return &ec;
    return Util::GetWallOrGateOnly(gate, x, y);
}

bool BastionHelper::CanPlaceNearGate(const EntityController& gate) const {
    const EntityController *east = FindNeighbourOfGate(gate, 1, 0), *north = FindNeighbourOfGate(gate, 0, 1),
                           *west = FindNeighbourOfGate(gate, -1, 0), *south = FindNeighbourOfGate(gate, 0, -1);
    for (const EntityController* neighbour : {east, north, west, south})
        if (neighbour && neighbour->IsBastion()) return false;
    // Neighbours on one axis are fine, as are none at all: north with south passes, while north
    // with east would make the gate a corner and is refused.
    return !((north || south) && (east || west));
}

void BastionHelper::OnMoveStart(bool) {
    World::RemoveObjectBuilding(ec);
    // Kept for OnMoveComplete, which must also refresh the walls that the bastion leaves behind.
    m_moveStartLocation = ec.isobody->position();
    for (const auto& member : ec.GetGroupObjects())
        if (member && member->HasTag(TagEnum::bastion_wall)) member->ShowDisplayState("level_1_none");
}

void BastionHelper::OnMoveComplete(const MoveEnd&) {
    for (const auto& member : ec.GetGroupObjects())
        if (member) member->OnMoveComplete({.saveEntity = false});
    UpdateSurroundingWalls(ec.isobody->position());
    UpdateSurroundingWalls(m_moveStartLocation);
}

void BastionHelper::UpdateSurroundingWalls(engine::Vector3 position) const {
    const CellRange cells = World::GetEntityExtents(position, ec.isobody->box());
    // Covers the bastion's cells and a ring of one cell around them, since walls next to it change
    // their look as well. An extent of 3 by 3 cells gives 25 updates.
    for (int y = cells.starty - 1; y <= cells.endy + 1; ++y)
        for (int x = cells.startx - 1; x <= cells.endx + 1; ++x)
            Util::UpdateWallAt(Util::WorldToGame(x, y), GlobalVars::inMapEditorMode, TagEnum::wall);
}

void BastionHelper::ForcedUpdateDisplay(bool) {
    ec.UpdateDisplay(true);
}

// --- info rows

void BastionHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    list.push_back(Defence::Row("action_sub_rubble_slows", Defence::Percent(GetSlow()), "icon_action_slows"));
    list.push_back(Defence::Row("action_sub_rubble_range", Defence::Grouped(GetRange()), "icon_action_range"));
}

void BastionHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    list.push_back(Defence::Row("action_sub_slows", Defence::Percent(GetSlow()), "icon_action_slows", GetSlow(),
                                ec.GetMaxLevelAmount(TagEnum::SLOW)));
    // A gain of 0 or less leaves the row without a change amount.
    if (const int gain = ec.GetNextLevelAmount(TagEnum::SLOW); gain > 0)
        list.back().changedAmount = Defence::Percent(gain);
}

REGISTER_HELPER(BastionHelper, BastionConfig);

}  // namespace game
