/*
 * Keeps a building's visible units standing in rows. A unit's place isn't stored: it follows from
 * its position in m_troops and the building's position, so each change to either can shift other
 * units. Adding or donating a unit can set m_dirty, which SimTick turns into one walk for the
 * whole group, while RemoveTroop and a completed move of the building rebuild the formation at
 * once. RemoveTroopType and RemoveAllTroops don't rearrange anyone.
 */
#include "battle/army/TroopCampHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/simulation/MainSimulation.h"
#include "battle/combat/TroopHelper.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/GlobalVars.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {
namespace {

struct FormationSettings {
    engine::Vector3 offset;
    float columnCushion, rowCushion;
    int32_t columns;
};

FormationSettings FormationSettingsOf(TagEnum camp) {
    namespace Vars = GlobalVars;
    if (camp == TagEnum::oil_barracks)
        return {Vars::OIL_BARRACKS_OFFSET, Vars::OIL_BARRACKS_COLUMN_CUSHION, Vars::OIL_BARRACKS_ROW_CUSHION,
                Vars::OIL_BARRACKS_MAX_COLUMNS_PER_ROW};
    if (camp == TagEnum::air_barracks)
        return {Vars::AIR_BARRACKS_OFFSET, Vars::AIR_BARRACKS_COLUMN_CUSHION, Vars::AIR_BARRACKS_ROW_CUSHION,
                Vars::AIR_BARRACKS_MAX_COLUMNS_PER_ROW};
    return {Vars::TROOP_CAMP_OFFSET, Vars::TROOP_CAMP_COLUMN_CUSHION, Vars::TROOP_CAMP_ROW_CUSHION,
            Vars::TROOP_CAMP_MAX_COLUMNS_PER_ROW};
}

struct CampPlace {
    float column = 0;
    int32_t row = 0;
};

// Among soldiers a helicopter takes two places of a row, and stands between them.
std::vector<CampPlace> FindCampPlaces(const TroopCampHelper::Units& troops, int32_t columns, float columnStep) {
    constexpr float HELICOPTER = 0.7f;
    // Gets one entry for each reference, empty ones included, so that an index into m_troops is
    // also an index into the places.
    std::vector<CampPlace> places;
    int32_t column = 0, row = 0;
    for (const auto& troop : troops) {
        // Two places are taken only where columns are closer than 0.7 and a row has more than one.
        // In a single column, a width of 2 would never fit and would leave the first row empty.
        const int32_t width =
            columnStep < HELICOPTER && columns > 1 && troop && troop->HasTag(TagEnum::hover_unit) ? 2 : 1;
        // With 3 columns 0.5 apart, a soldier stands at column 0 and a helicopter at 1.5, which
        // fills the row. A second helicopter would need 3 + 2 places, so it opens row 1 and stands
        // at 0.5.
        if (column + width > columns) column = 0, ++row;
        places.push_back({static_cast<float>(column) + static_cast<float>(width - 1) / 2, row});
        column += width;
    }
    return places;
}

}  // namespace

void TroopCampHelper::Reset() {
    m_troops.clear();
    m_dirty = false;
}

void TroopCampHelper::SimTick() {
    // The order of the tests matters: while the player drags the building the flag isn't read, so
    // the request survives until the building is put down.
    if (!ec.isobody->isBeingMovedByPlayer && std::exchange(m_dirty, false))
        MoveTroopsIntoFormation(MethodToFormation::MOVE);
}

// --- the formation

TroopCampHelper::Formation TroopCampHelper::GetFormation() const {
    const engine::Vector3 place = ec.isobody->position(), half = ec.GetBounds().extents;
    const FormationSettings settings = FormationSettingsOf(ec.entityId);
    // The clay army has 4 fixed columns, takes its cushion as the whole column step, and ignores
    // the configured offset.
    if (ec.entityId == TagEnum::wonder_terra_cotta_army)
        return {place - engine::Vector3{half.x - half.x / 5, half.y - half.y / 1.75f, 0}, settings.columnCushion,
                settings.rowCushion, 4};
    // At least 1, because the column step below divides by it. With half.x = 2, 4 columns and a
    // cushion of 0.1, the step is 0.1 + 2 / 4 = 0.6, close enough for helicopters to take two
    // places.
    const int32_t columns = std::max(settings.columns, 1);
    const float aside = ec.entityId == TagEnum::mercenary_camp ? half.y / 2 : 0;
    return {place + engine::Vector3{-half.x / 2, aside, 0} + settings.offset,
            settings.columnCushion + half.x / static_cast<float>(columns), settings.rowCushion, columns};
}

// The clay army's rows begin at the anchor, and leave an aisle in the middle.
engine::Vector3 TroopCampHelper::GetFormationPosition(const EntityController& troop) const {
    const Formation formation = GetFormation();
    const std::vector<CampPlace> places = FindCampPlaces(m_troops, formation.columns, formation.columnStep);
    const auto found = std::ranges::find_if(m_troops, [&troop](const auto& other) { return other == &troop; });
    // A unit that isn't in the list gets column -1, one step before the first column of row 0.
    const CampPlace place =
        found == m_troops.end() ? CampPlace{-1, 0} : places[static_cast<size_t>(found - m_troops.begin())];
    const bool isClayArmy = ec.entityId == TagEnum::wonder_terra_cotta_army;
    // Rows count back from the last one, which stays at the anchor: of three rows, row 0 stands at
    // -2 row steps. A new row therefore pushes all earlier ones further away.
    const int32_t lastRow = isClayArmy || places.empty() ? 0 : places.back().row;
    const float aisle = isClayArmy && place.column >= 2 ? 1.1f * ec.GetBounds().extents.x : 0;
    return formation.anchor + engine::Vector3{formation.columnStep * place.column + aisle,
                                              formation.rowStep * static_cast<float>(place.row - lastRow), 0};
}

bool TroopCampHelper::IsInPlace(const EntityController& troop) const {
    constexpr float NEAR_ENOUGH = 0.1f;
    return engine::Vector3::Distance(troop.isobody->position(), GetFormationPosition(troop)) <= NEAR_ENOUGH;
}

// The unit must have a TroopHelper. One that is already within 0.1 of its place is left alone,
// even by SNAP.
void TroopCampHelper::MoveTroopToFormation(EntityController& troop, MethodToFormation method) {
    if (method == MethodToFormation::NONE || IsInPlace(troop)) return;
    const engine::Vector3 place = GetFormationPosition(troop);
    TroopHelper& unit = *troop.Get<TroopHelper>();
    // A walk becomes a jump when the unit itself asks to snap.
    if (method != MethodToFormation::SNAP && !unit.ShouldSnapToCamp()) return troop.PathTo(place, {});
    troop.ForcePosition(place);
    if (Main::IsAtPeacefulHome() && !troop.IsAirUnit()) unit.ClearTroopPathHome();
}

void TroopCampHelper::MoveTroopsIntoFormation(MethodToFormation method) {
    // Empty references go first: they would take up places in the rows, and the loop dereferences
    // each entry.
    std::erase_if(m_troops, [](const auto& troop) { return !troop; });
    for (const EntityController::Ref& troop : m_troops) MoveTroopToFormation(*troop, method);
}

void TroopCampHelper::RebuildTroopFormation(MethodToFormation method) {
    // NONE stays NONE here, so a caller who wants no movement gets none on slow devices either.
    const bool snaps = ScalabilityMgr::IsLowEndDevice() || ec.HasTag(TagEnum::air_barracks);
    MoveTroopsIntoFormation(snaps && method != MethodToFormation::NONE ? MethodToFormation::SNAP : method);
}

// --- joining and leaving

void TroopCampHelper::AddTroopToCamp(EntityController& troop, bool autoMove) {
    m_troops.emplace_back(&troop);
    // Passing false doesn't cancel a walk that an earlier unit has requested.
    m_dirty |= autoMove;
}

// Takes the first unit of the type off the list, but leaves it in the simulation. The caller has
// to send it away or remove it, and to see to the gap in the rows.
EntityController* TroopCampHelper::TakeOut(TagEnum type) {
    const auto found =
        std::ranges::find_if(m_troops, [type](const auto& troop) { return troop && troop->entityId == type; });
    if (found == m_troops.end()) return nullptr;
    EntityController* troop = found->Get();
    m_troops.erase(found);
    return troop;
}

void TroopCampHelper::DonateTroop(TagEnum type) {
    if (!Main::IsAtPeacefulHome()) return;
    // A unit that can't walk off is removed on the spot.
    if (EntityController* troop = TakeOut(type); troop && !Util::WalkOffMap(*troop)) Main::RemoveFromSimulation(troop);
    m_dirty = true;
}

void TroopCampHelper::RemoveTroop(TagEnum type) {
    EntityController* troop = Main::IsAtPeacefulHome() ? TakeOut(type) : nullptr;
    if (!troop) return;
    Main::RemoveFromSimulation(troop);
    RebuildTroopFormation(MethodToFormation::MOVE);
}

void TroopCampHelper::RemoveTroopType(TagEnum type) {
    while (EntityController* troop = TakeOut(type)) Main::RemoveFromSimulation(troop);
}

void TroopCampHelper::RemoveAllTroops() {
    // The list is emptied before the first removal, so the loop runs over a copy that later
    // changes to m_troops can't disturb.
    for (const EntityController::Ref& troop : std::exchange(m_troops, {}))
        if (troop) Main::RemoveFromSimulation(troop.Get());
}

// --- the building is selected or moved

bool TroopCampHelper::CanBeSelected() const {
    return Main::IsAtPeacefulHome();
}

void TroopCampHelper::Select() {
    for (const EntityController::Ref& troop : m_troops)
        if (troop && IsInPlace(*troop)) troop->Get<TroopHelper>()->Salute(false);
}

void TroopCampHelper::ShowAircraft(bool show) {
    if (!ec.HasTag(TagEnum::air_barracks)) return;
    for (const EntityController::Ref& troop : m_troops)
        if (troop && troop->display) show ? troop->display->TryShow() : troop->display->Hide();
}

void TroopCampHelper::OnMoveStart(bool) {
    m_startLoc = ec.isobody->position();
    ShowAircraft(false);
}

void TroopCampHelper::OnMoveComplete(const MoveEnd& end) {
    if (GlobalVars::inMapEditorMode) return;
    // A building put back where it stood leaves its troops alone. The exchange also makes the new
    // position the start of the next comparison.
    if (std::exchange(m_startLoc, ec.isobody->position()) != ec.isobody->position())
        RebuildTroopFormation(end.snapTroops ? MethodToFormation::SNAP : MethodToFormation::MOVE);
    // Comes after the rebuild, which snaps the units of air barracks, so they reappear at their
    // new places.
    ShowAircraft(true);
}

REGISTER_HELPER(TroopCampHelper, TroopCampHelperConfig);

}  // namespace game
