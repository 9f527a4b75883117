/*
 * Writes a running edit to JSON and builds it up again from there. Entities are matched by their
 * unique id: the record holds a position for what stands on the map and a bare id for what waits
 * in the inventory. Resuming opens the layout without placing anything, then passes each movable
 * entity to Resume, which sets it down or hands it to PutAway. The keys written by GetSaveObject
 * are the ones read here, so both sides must change together.
 */
#include <algorithm>
#include <map>

#include "app/simulation/MainSimulation.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/io/JsonValue.h"
#include "presentation/display/Display.h"
#include "ui/manager/WinMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/EntityPosition.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/WorldGrid.h"
#include "world/land/Spawning.h"
#include "world/layout/LayoutEditor.h"
#include "world/layout/windows/MapEditorWinController.h"

// An edit that the end of the game has interrupted, kept until the next start.
namespace game {

bool LayoutEditor::HasUnsavedLayout() {
    return s_state.isEditing && s_state.isModified;
}

JsonValue LayoutEditor::GetSaveObject() {
    JsonValue::List places, left;
    for (const auto& entity : Main::GetObjectsInSimulation()) {
        // PutAway hides what it takes off the map, so being visible is what marks an entity as
        // placed.
        const bool isShown = entity && entity->display && !entity->display->IsHidden();
        if (!isShown || !entity->HasTag(TagEnum::moveable) || entity == s_state.beingMoved) continue;
        const EntityPosition place = EntityPosition::Create(*entity);
        places.push_back(JsonValue::MakeMap({{"uniqueId", place.uniqueId},
                                             {"x", place.x},
                                             {"y", place.y},
                                             {"z", place.z},
                                             {"rotation", static_cast<int>(place.rotation)}}));
    }
    for (const auto& entity : s_state.left)
        if (entity) left.push_back(entity->uniqueId());
    // What was in the player's hand has no settled position yet. It is left out of the places
    // above and comes back in the inventory. An id listed twice makes no difference, as the reader
    // only asks whether it is there.
    if (s_state.beingMoved) left.push_back(s_state.beingMoved->uniqueId());
    return JsonValue::MakeMap({{"entityPositions", std::move(places)},
                               {"entitiesToBePlaced", std::move(left)},
                               {"layoutIndex", s_state.layout.index},
                               {"isWorldWar", s_state.layout.isWorldWar}});
}

void LayoutEditor::Resume(EntityController& entity, const JsonValue* place, bool isLeft) {
    // Leaves the grid at the old position first; otherwise the entity could stand in its own way
    // when its new place is tested.
    if (entity.IsPositionValid()) World::RemoveObjectBuilding(entity);
    // As in PutAway, such entities have no place in a war layout and aren't offered in the
    // inventory either.
    if (s_state.layout.isWorldWar && entity.IsNonCritical()) {
        if (entity.IsValidMultiLayout()) entity.InvalidateLayout(s_state.layout.index, true);
        entity.UpdateActiveLayout();
        return;
    }
    // Without a recorded place the entity keeps the position it has, and that one is tested below.
    if (place) {
        if (const auto orientation = static_cast<TagEnum>((*place)["rotation"].ToInt());
            orientation != TagEnum::NULL_TAG && entity.IsRotatable())
            entity.SetOrientation(orientation);
        entity.UpdatePositionAndWorldGrid({(*place)["x"].ToFloat(), (*place)["y"].ToFloat(), (*place)["z"].ToFloat()});
    }
    entity.UpdateActiveLayout();
    const bool fits = Spawning::GivesWay(entity) || Util::BuildingPlacementAllowed(entity);
    // The list of waiting entities wins over a recorded place. An entity whose place no longer
    // suits, say because something else stands there now, goes to the inventory instead of
    // overlapping.
    if (isLeft || !fits) return PutAway(entity, true);
    entity.OnMoveComplete({});
    FinalizeObjectPlacement(entity);
}

void LayoutEditor::ResumeMapEditing(const JsonValue& entityPositions, const JsonValue& entitiesToBePlaced,
                                    BaseLayout layout) {
    if (!GlobalVars::inMapEditorMode) return;
    const int count = layout.isWorldWar ? GlobalVars::numWorldWarLayouts : GlobalVars::numLayouts;
    // The number of layouts may differ from when the record was made. With three layouts, index 2
    // is kept and 3 becomes 0.
    if (layout.index < 0 || layout.index >= count) layout.index = 0;
    EditLayout(layout, true);
    std::map<int, const JsonValue*> places;
    // The map points into entityPositions and copies nothing. If an id occurs twice, the later
    // place counts.
    for (const JsonValue& place : entityPositions.Items()) places[place["uniqueId"].ToInt()] = &place;
    std::vector<int> left;
    for (const JsonValue& id : entitiesToBePlaced.Items()) left.push_back(id.ToInt());
    const auto stays = [](const EntityController& entity) {
        return !entity.HasTag(TagEnum::moveable) || entity.entityId == TagEnum::caravan;
    };
    const EntityController::Entities all = Main::GetSimEntitiesCopy();
    // What gives way comes second, and in each round the immovable entities come first. The
    // movable ones are thus tested against everything that has precedence over them.
    for (const bool givesWay : {false, true}) {  // as in EditLayout
        for (const auto& entity : all)
            if (entity && stays(*entity) && Spawning::GivesWay(*entity) == givesWay) PlaceForEditing(*entity);
        for (const auto& entity : all) {
            if (!entity || stays(*entity) || Spawning::GivesWay(*entity) != givesWay) continue;
            const auto place = places.find(entity->uniqueId());
            Resume(*entity, place == places.end() ? nullptr : place->second,
                   std::ranges::count(left, entity->uniqueId()) > 0);
        }
    }
    for (const TagEnum network : {TagEnum::wall, TagEnum::road})
        for (const auto& entity : TagQuery::All(network)) entity->ForcedUpdateDisplay();
    // Makes HasUnsavedLayout true again, so a second interruption doesn't lose the edit.
    s_state.isModified = true;
    MapEditorHiding::HideAllTheThings(layout.isWorldWar);
    NoTroopsZoneManager::RebuildMesh();
    if (MapEditorWinController* window = WinMgr::mapEditorWin()) window->ShowCity(layout);
}

}  // namespace game
