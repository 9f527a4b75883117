/*
 * Keeps an entity's position, box and direction, and derives its bounds from them. The saved
 * record travels separately: LoadObject stores it and GetSaveObject returns it unchanged, without
 * touching the position. The layout calls hold no state and give fixed answers.
 */
#pragma once

#include "core/JsonValue.h"
#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// Where an entity stands, how large it is, which way it faces.
class IsoBody final : public engine::Component {
  public:
    PENDING("the iso body: layouts, movement, the unit's cell on the grid, its position record");
    void InitOnceOnCreateNew(EntityController&) {}
    void Reset() {}
    void OnAddedToSimulation() {}
    void OnRemovedFromSimulation() {}
    void OnMoveComplete() {}
    void MarkPositionSafeForPersistence() {}
    JsonValue GetSaveObject() const { return m_saved; }
    void LoadObject(const JsonValue& save) { m_saved = save; }

    engine::Vector3 position() const { return m_position; }
    engine::Vector3 box() const { return m_box; }
    void box(engine::Vector3 box) { m_box = box; }
    engine::Vector3 direction() const { return m_direction; }
    void direction(engine::Vector3 direction) { m_direction = direction; }
    // The position is the centre, and half the box reaches out to either side: a box 4 wide at x =
    // 10 spans 8 to 12. Since it is computed at each call, it follows changes of position and box
    // at once.
    engine::Bounds GetBounds() const { return {m_position, m_box * 0.5f}; }
    engine::Bounds GetAttackBounds() const { return GetBounds(); }
    void UpdatePositionAndWorldGrid(engine::Vector3 position) { m_position = position; }
    void UpdateWorldGrid(engine::Vector3) {}
    void ForcePosition2(engine::Vector3 position) { m_position = position; }
    // Moves the body to the origin; box, direction and speed stay as they are.
    void ResetPosition() { m_position = {}; }
    bool IsPositionValid() const { return true; }

    bool UpdateActiveLayout() { return true; }
    bool IsValidMultiLayout() const { return false; }
    void SyncLayouts() {}
    void CopyLayout(int, int, bool, bool) {}
    void InvalidateLayout(int, bool) {}
    void SetInvalidLayouts() {}
    bool IsLayoutValid(int) const { return true; }
    bool IsWarLayoutValid(int) const { return true; }

    float speed = 0;
    engine::Vector3 lastDirection;

  private:
    engine::Vector3 m_position, m_box, m_direction;
    JsonValue m_saved;  // carried through unread
};

}  // namespace game
