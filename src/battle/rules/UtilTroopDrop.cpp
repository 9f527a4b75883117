/*
 * Decides from the grid codes of a single cell whether a spell or troop may land there. The four
 * placement checks turn the game position into a cell and, directly or through another check, let
 * the shared edge rule answer first; after that they differ in which codes they test and in what
 * order. The nearby search repeats the strictest of them over a square of positions. The last two
 * functions choose which troops a supply helicopter can drop and find the cheapest of those in the
 * tray.
 */
#include "battle/rules/UtilTroopDrop.h"

#include <optional>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopKinds.h"
#include "world/grid/WorldGrid.h"

namespace game::Util {
namespace {

using enum TroopDropResult;

// A position converted to its grid cell once, so that all tests of a check look at the same cell.
struct DropCell {
    explicit DropCell(engine::Vector3 position)
        : x(World::GamePosToWorldPosX(position)), y(World::GamePosToWorldPosY(position)) {}
    bool Has(int32_t code) const { return World::HasCode(x, y, code); }

    // The rule for the edge of the map, which all kinds of drops share.
    std::optional<TroopDropResult> AtEdge() const {
        // This has to come first, so that no code is read for a cell outside the map. An empty
        // result means that the edge rule doesn't decide and the caller goes on.
        if (!World::IsValid(x, y)) return InvalidLocation;
        // The buffer zone allows a drop whatever other codes the cell has, which is why this
        // precedes the callers' own tests. A single-player attack gets no such exception.
        if (Has(World::GridCode::BufferTroopZone) && !Main::IsInSinglePlayerAttack()) return CanPlace;
        return std::nullopt;
    }
    TroopDropResult InForest() const { return Has(World::GridCode::PartialExpansion) ? CanPlace : InvalidLocation; }

    int32_t x, y;
};

}  // namespace

TroopDropResult CanCastSpell(engine::Vector3 origin) {
    const DropCell cell(origin);
    if (const auto result = cell.AtEdge()) return *result;
    if (cell.Has(World::GridCode::Expansion)) return cell.InForest();
    return cell.Has(World::GridCode::Unplayable) ? InvalidLocation : CanPlace;
}

TroopDropResult CanDropAt(engine::Vector3 origin) {
    const DropCell cell(origin);
    if (const auto result = cell.AtEdge()) return *result;
    if (cell.Has(World::GridCode::Expansion)) return cell.InForest();
    // A road overrides Blocked here, so a cell with both codes goes on to the last test.
    if (cell.Has(World::GridCode::Blocked) && !cell.Has(World::GridCode::Road)) return NoTroopZone;
    return cell.Has(World::GridCode::Unplayable) ? InvalidLocation : CanPlace;
}

TroopDropResult CanSupplyHelicopterDeployTroopAt(engine::Vector3 origin) {
    return DropCell(origin).Has(World::GridCode::Wall) ? InvalidLocation : CanDropAt(origin);
}

TroopDropResult CanPlaceTroops(engine::Vector3 origin) {
    const DropCell cell(origin);
    if (const auto result = cell.AtEdge()) return *result;
    // Unplayable is tested before Expansion, unlike in CanDropAt: a partly expanded cell that is
    // also unplayable is refused here but accepted there.
    if (cell.Has(World::GridCode::Unplayable)) return InvalidLocation;
    if (cell.Has(World::GridCode::Expansion)) return cell.InForest();
    if (World::IsNoTroopZone(cell.x, cell.y)) return NoTroopZone;
    return cell.Has(World::GridCode::Blocked) && !cell.Has(World::GridCode::Road) ? InvalidLocation : CanPlace;
}

// Takes the first free position, not the nearest. With a magnitude of 1 it tries nine positions
// from (-1, -1) on, and the origin itself is the fifth. The search writes into newPos as it goes,
// so after a failure newPos holds the last position tried. Its z is never set here and stays the
// caller's.
bool CanPlaceTroopsNearby(engine::Vector3 origin, engine::Vector3& newPos, int32_t scanMagnitude) {
    for (int32_t row = -scanMagnitude; row <= scanMagnitude; ++row) {
        for (int32_t column = -scanMagnitude; column <= scanMagnitude; ++column) {
            newPos.x = origin.x + static_cast<float>(column);
            newPos.y = origin.y + static_cast<float>(row);
            if (CanPlaceTroops(newPos) == CanPlace) return true;
        }
    }
    return false;
}

bool IsValidSupportHelicopterDeployType(TagEnum tagID) {
    return !IsAirUnit(tagID) && !IsHelicopterUnit(tagID) && !IsGeneral(tagID);
}

int32_t GetMinValidSupplyHelicopterDeployTroopValueOnTray() {
    // 0 stands for "none found yet", so costs of 0 or less are skipped below; otherwise one could
    // pass for a missing result.
    int32_t smallest = 0;
    for (const TagEnum kind : TroopMgr::GetBroughtTroops()) {
        if (TroopMgr::GetNumTroopsInTray(kind) < 1 || !IsValidSupportHelicopterDeployType(kind)) continue;
        const int32_t cost = TroopConfig::GetQueueCost(kind, TroopConfig::GetUpgradeLevel(kind));
        if (cost > 0 && (smallest == 0 || cost < smallest)) smallest = cost;
    }
    return smallest;
}

}  // namespace game::Util
