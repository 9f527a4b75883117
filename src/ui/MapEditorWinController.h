#pragma once

#include "core/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// The window in which the player arranges the city anew.
class MapEditorWinController {
  public:
    PENDING("the layout editor");
    static bool HasUnsavedLayout() { return false; }
    static JsonValue GetSaveObject() { return {}; }
    static void ResetMovedBuildings() {}
    static void Cancel() {}
    static void StartMapEditorMode(bool isWorldWar, bool isTutorial) { (void)isWorldWar, (void)isTutorial; }
    static void ResumeMapEditing(const JsonValue&, const JsonValue&, int, bool) {}
};

}  // namespace game
