#pragma once

#include <functional>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "world/layout/MapEditorSlotData.h"

namespace game {

class DraggablePlacementHelper;
class EntityController;
class JsonValue;

// One of the player's layouts: of the city at home, or of its base in a world war.
struct BaseLayout {
    int index = 0;
    bool isWorldWar = false;
    bool operator==(const BaseLayout&) const = default;
};

// What the editor is doing.
struct LayoutEditorState {
    using Entities = std::vector<engine::Ref<EntityController>>;
    struct Start {
        engine::Ref<EntityController> entity;
        engine::Vector3 position;
        TagEnum orientation{};  // none: it can't be turned
    };
    BaseLayout layout;        // that is edited
    bool isEditing = false;   // rather than choosing a layout
    bool isModified = false;  // since the layout was opened
    bool isErasing = false;
    bool canPlace = true;       // there was room for the last thing that was taken out
    bool isMovingValid = true;  // what is being moved stands where it may
    bool fromWorldWar = false;  // reopens the world war window at the end
    std::vector<Start> start;   // where all stood when the layout was opened
    MapEditorInventory inventory;
    Entities left;   // in the inventory
    Entities moved;  // placed since then: to be saved
    engine::Ref<EntityController> beingPlaced, beingMoved;
    engine::Ref<EntityController> dragger;  // while several of a kind are placed in lines
};

// What happens in the city while the player arranges it anew. Its window, MapEditorWinController, shows the layouts and
// the inventory.
//
// The editor works on one layout at a time. What stands on the map has a place in it; all else waits in the inventory.
// Nothing is saved before the player says so, and the city's own layout can't be saved before everything stands.
// Outside the editor the city always shows the layout that is in use.
class LayoutEditor {
  public:
    using State = LayoutEditorState;
    using Entities = State::Entities;

    // --- opening and leaving
    static bool CanStart();
    static void StartMapEditorMode(bool worldWarLayout, bool fromWorldWarWin);  // begins with the choice of a layout
    static void EditLayout(BaseLayout layout, bool skipPlacement = false);      // everything moves to its place in it
    static void ResetMovedBuildings();  // restores all positions and ends the edit
    static void Save();                 // saves the layout and ends the edit
    static void Cancel();               // leaves the editor

    // --- the choice of a layout
    static void DisplayLayout(BaseLayout layout);  // for a picture of it
    static bool IsLayoutValid(BaseLayout layout);  // everything has its place in it
    static bool IsLayoutEmpty(BaseLayout layout);  // nothing has a place in it
    static void CopyLayout(BaseLayout from, BaseLayout to);
    static void Activate(BaseLayout layout);
    static BaseLayout GetActive(bool isWorldWar);

    // --- moving things (LayoutEditorPlacing.cpp). The input reports what the player does.
    static void TakeOut(const MapEditorSlotData& slot);  // of the inventory
    static void OnObjectClick(EntityController& entity);
    static void OnObjectMove(EntityController& entity, bool validLocation);
    static void OnValidPlacement(EntityController& entity);
    static void OnInvalidPlacement(EntityController& entity);
    static void AddObjectToMapEditorListAndUpdate(const Entities& entities);
    static void AddAllToMapEditorList();
    static void SetEraseMode(bool on);  // a tap puts things away
    static void EndDragPlacing();       // what isn't placed yet stays in the inventory

    // --- an edit that was interrupted (LayoutEditorRecord.cpp)
    static bool HasUnsavedLayout();
    static JsonValue GetSaveObject();
    static void ResumeMapEditing(const JsonValue& entityPositions, const JsonValue& entitiesToBePlaced,
                                 BaseLayout layout);

    static const State& Now() { return s_state; }
    static inline std::function<void()> OnChanged;  // set by the window to redraw the inventory

  private:
    // Makes the whole game use the layout, through GlobalVars::useWorldWarLayout and the player's model.
    static void Show(BaseLayout layout);
    static void ClearEditing();
    static void RedrawNetworks();
    static void LeaveGrid();
    static void PlaceForEditing(EntityController& entity);
    static void PutAway(EntityController& entity, bool removeFromWorld);
    static void FinalizeObjectPlacement(EntityController& entity);
    static void UpdateWallsAndRoads(const Entities& changed);
    static void StartDragPlacing(EntityController& first, int count);
    static void PlaceLine(const DraggablePlacementHelper& line);
    static void Resume(EntityController& entity, const JsonValue* place, bool isLeft);
    static void Changed();

    static inline State s_state;
};

// Hides units, overlays and job markers during an edit (LayoutEditorHiding.cpp), and shows them again.
struct MapEditorHiding {
    static void HideAllTheThings(bool isWorldWar);
    static void HideAllButOverlays(bool isWorldWar);  // after all buildings have returned to their places
    static void ShowAllTheThings();
};

}  // namespace game
