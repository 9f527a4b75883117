#pragma once

#include "core/io/JsonValue.h"
#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// The window in which the player arranges the city anew.
class MapEditorWinController {
  public:
    PENDING("the layout editor");
    static bool HasUnsavedLayout() { return false; }
    static JsonValue GetSaveObject() { return {}; }
    static void ResetMovedBuildings() {}
    static void Cancel() {}
    static void AddObjectToMapEditorListAndUpdate(EntityController&) {}  // off the map, into its inventory
    static void OnObjectClick(EntityController&) {}
    static void OnObjectMove(EntityController&, bool isValid) { (void)isValid; }
    static void OnValidPlacement(EntityController&, engine::Vector3 before) { (void)before; }
    static void OnInvalidPlacement(EntityController&) {}
    static void StartMapEditorMode(bool isWorldWar, bool isTutorial) { (void)isWorldWar, (void)isTutorial; }
    static void ResumeMapEditing(const JsonValue&, const JsonValue&, int, bool) {}
};

}  // namespace game
