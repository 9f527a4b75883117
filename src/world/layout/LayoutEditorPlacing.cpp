#include <algorithm>
#include <optional>
#include <utility>

#include "app/Main.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/WorldGrid.h"
#include "world/layout/LayoutEditor.h"
#include "world/market/DraggablePlacementHelper.h"

// Moves entities between the inventory and the map.
namespace game {

namespace {

using Entity = engine::Ref<EntityController>;

// Compares by address. An entity that is set down three times in one edit is still listed once.
void AddOnce(LayoutEditor::Entities& entities, EntityController& entity) {
    if (!std::ranges::count(entities, &entity)) entities.emplace_back(&entity);
}

// Empty if nothing is free within reach of the camera's position; callers then fall back to a
// default position and clear canPlace.
std::optional<engine::Vector3> FindSpotInView(EntityController& entity) {
    constexpr int REACH = 20;
    return Util::FindCanPlaceSpot(entity, Util::GetCameraIsoPosition(), REACH);
}

// Pieces selected together are also set down together, so one report from the input can stand for
// many entities.
LayoutEditor::Entities WithSelection(EntityController& entity) {
    return entity.IsSelectionExpanded() ? entity.GetExpandedSelection() : LayoutEditor::Entities{Entity(&entity)};
}

}  // namespace

// --- into the inventory

// The active layout keeps the entity's position until the edit is saved. Other layouts drop it at once.
void LayoutEditor::PutAway(EntityController& entity, bool removeFromWorld) {
    // Callers may pass whatever they like: what can't be moved, and the caravan, stays where it is
    // and is never listed.
    if (!entity.HasTag(TagEnum::moveable) || entity.entityId == TagEnum::caravan) return;
    const BaseLayout layout = s_state.layout;
    // In a war layout a non-critical entity still leaves the map and is hidden, but the inventory
    // doesn't offer it. At home everything is listed.
    const bool isListed = !layout.isWorldWar || !entity.IsNonCritical();
    if (isListed) s_state.inventory.Add(entity);
    // Has to come before InvalidateLayout, while the entity still has the position at which it
    // stands in the grid.
    if (removeFromWorld && entity.IsPositionValid()) World::RemoveObjectBuilding(entity);
    if (entity.display) entity.display->Hide();
    if (isListed) AddOnce(s_state.left, entity);
    // If home layout 0 is in use and 2 is edited, the entity loses its place in 2 right here. If 0
    // itself is edited, the function ends at this line and the place is kept.
    if (layout == GetActive(layout.isWorldWar) || !entity.IsValidMultiLayout()) return;
    entity.InvalidateLayout(layout.index, layout.isWorldWar);
    if (entity.isobody) entity.isobody->MarkPositionSafeForPersistence();
}

void LayoutEditor::AddObjectToMapEditorListAndUpdate(const Entities& entities) {
    for (const Entity& entity : entities)
        if (entity) PutAway(*entity, true);
    // Runs once all of them are gone, so that the remaining neighbours are drawn for the final
    // state and not for one halfway.
    UpdateWallsAndRoads(entities);
    s_state.isModified = true;
    NoTroopsZoneManager::RebuildMesh();
    Changed();
}

void LayoutEditor::AddAllToMapEditorList() {
    GameInputArbitrator::DoUnselect(false);
    Util::HideRoadCircuit();
    using enum TagEnum;
    // An entity may carry several of these tags. A trap that is also a building comes up twice,
    // but the second time it is found in the list and skipped, so its slot doesn't count it
    // double.
    for (const TagEnum tag :
         {shipment, blessing, drag_placeable, gate_base, building, goody_hut, gatherable, trap, bastion})
        for (const Entity& entity : TagQuery::All(tag))
            if (entity && !std::ranges::count(s_state.left, entity)) PutAway(*entity, true);
    s_state.isModified = true;
    NoTroopsZoneManager::RebuildMesh();
    Changed();
}

void LayoutEditor::SetEraseMode(bool on) {
    if (s_state.isErasing == on) return;
    s_state.isErasing = on;
    GameInputArbitrator::DoUnselect(false);
    Changed();
}

// --- out of it

void LayoutEditor::TakeOut(const MapEditorSlotData& slot) {
    // The slot is only a reference, so entity and quantity are read before the calls below, which
    // may change the inventory it belongs to.
    const Entity entity = slot.GetFirstEntity();
    const int count = slot.GetQuantity();
    s_state.isErasing = false;
    GameInputArbitrator::DoUnselect(false);
    EndDragPlacing();
    if (!entity) return;
    // Twelve walls are placed in lines and stay in the inventory until PlaceLine takes them. A
    // single wall is moved like any other building.
    if (count >= 2 && entity->HasTag(TagEnum::drag_placeable)) return StartDragPlacing(*entity, count);
    // Set before the input takes over, because OnInvalidPlacement tells by it that the entity came
    // from the inventory and must go back there.
    s_state.beingPlaced = entity;
    if (entity->display) entity->display->Show();
    entity->ForcedUpdateDisplay();
    const auto spot = FindSpotInView(*entity);
    s_state.canPlace = spot.has_value();
    entity->UpdatePositionAndWorldGrid(spot.value_or(engine::Vector3()));
    s_state.inventory.Remove(*entity);
    std::erase(s_state.left, entity);
    GameInputArbitrator::DoSelect(*entity, false);
    GameInputArbitrator::DoMove(spot.value_or(engine::Vector3()), false, false);
    Changed();
}

// The dragger is an additional entity of the same kind that only leads the line. Without a player
// model or a created entity nothing starts, and the inventory stays as it was.
void LayoutEditor::StartDragPlacing(EntityController& first, int count) {
    EntityController* dragger = first.pm ? EntityFactory::CreateEntityByConfig(first.entityId, *first.pm) : nullptr;
    if (!dragger) return;
    s_state.dragger = dragger;
    const auto spot = FindSpotInView(*dragger);
    s_state.canPlace = spot.has_value();
    dragger->UpdatePositionAndWorldGrid(spot.value_or(engine::Vector3()));
    // PlaceLine finds its slot by the dragger's type and level, so the level must match that of
    // the entities to be placed.
    dragger->SetLevel(first.GetLevel());
    dragger->InitDraggablePlacementMode(
        count, [](DraggablePlacementHelper& line) { PlaceLine(line); },
        [](DraggablePlacementHelper& line) { line.EndRoadBuffMode(); });
}

void LayoutEditor::PlaceLine(const DraggablePlacementHelper& line) {
    const EntityController* dragger = s_state.dragger.Get();
    Entities placed;
    for (const Entity& ghost : line.GetObjectsToPlace()) {
        // Looked up anew for each ghost, since removing an entity changes the slot. With five
        // ghosts and three walls of that level, three are placed and the other two ghosts are
        // passed over.
        const MapEditorSlotData* slot = dragger ? s_state.inventory.GetMatchingLevelTypeSlotData(*dragger) : nullptr;
        const Entity entity = slot ? slot->GetFirstEntity() : nullptr;
        if (!ghost || !ghost->isobody || !entity) continue;
        s_state.inventory.Remove(*entity);
        std::erase(s_state.left, entity);
        // The position must be set before FinalizeObjectPlacement enters the entity in the grid.
        entity->ForcePosition(ghost->isobody->position());
        if (entity->isobody) entity->isobody->MarkPositionSafeForPersistence();
        if (entity->display) entity->display->Show();
        FinalizeObjectPlacement(*entity);
        placed.push_back(entity);
    }
    // A second pass, after the whole line stands, so that each wall or road finds its neighbours
    // on both sides.
    for (const Entity& entity : placed)
        entity->HasTag(TagEnum::wall) || entity->HasTag(TagEnum::road) ? entity->ForceUpdateAdjacentTiles()
                                                                       : entity->UpdateDisplay();
    s_state.isModified = true;
    Changed();
}

// --- what the input reports

void LayoutEditor::OnObjectClick(EntityController& entity) {
    if (s_state.isErasing) return AddObjectToMapEditorListAndUpdate({Entity(&entity)});
    // Held by reference and tested again, because giving up the selection may do away with the
    // entity.
    const Entity kept = &entity;
    GameInputArbitrator::DoUnselect(false);
    if (kept) GameInputArbitrator::DoSelect(*kept, false);
    Changed();
}

void LayoutEditor::OnObjectMove(EntityController& entity, bool validLocation) {
    s_state.beingMoved = &entity;
    s_state.isModified = true;
    // The old value comes back from the exchange, so the window is redrawn only when validity
    // flips. Reports of true, true, false, false after a valid start cause one redraw.
    if (std::exchange(s_state.isMovingValid, validLocation) != validLocation) Changed();
}

void LayoutEditor::FinalizeObjectPlacement(EntityController& entity) {
    AddOnce(s_state.moved, entity);
    World::AddObjectBuilding(entity);
}

// The pieces beside those that came or went change too, and no step redraws them while the editor is open.
void LayoutEditor::UpdateWallsAndRoads(const Entities& changed) {
    const auto isPiece = [](const Entity& entity) {
        return entity && (entity->HasTag(TagEnum::wall) || entity->HasTag(TagEnum::road));
    };
    // One wall or road among the changed entities is enough, and the networks are redrawn once
    // however many there are.
    if (std::ranges::any_of(changed, isPiece)) RedrawNetworks();
    for (const Entity& entity : changed)
        if (entity && !isPiece(entity)) entity->ForcedUpdateDisplay();
}

void LayoutEditor::OnValidPlacement(EntityController& entity) {
    // The dragger never enters the grid as a building; PlaceLine has already booked the real
    // entities.
    if (s_state.dragger.Get() != &entity) {
        const Entities placed = WithSelection(entity);
        for (const Entity& piece : placed)
            if (piece) FinalizeObjectPlacement(*piece);
        UpdateWallsAndRoads(placed);
        s_state.beingPlaced = nullptr;
    }
    s_state.isMovingValid = s_state.isModified = true;
    s_state.beingMoved = nullptr;
    Changed();
}

void LayoutEditor::OnInvalidPlacement(EntityController& entity) {
    if (s_state.dragger.Get() == &entity) {
        EndDragPlacing();
    } else if (s_state.beingPlaced.Get() == &entity) {
        PutAway(entity, true);
        s_state.beingPlaced = nullptr;
    } else {
        // An entity that was on the map before the move isn't put away. It and the pieces around
        // it are only redrawn.
        UpdateWallsAndRoads({Entity(&entity)});
    }
    s_state.isMovingValid = s_state.isModified = true;
    s_state.beingMoved = nullptr;
    Changed();
}

}  // namespace game
