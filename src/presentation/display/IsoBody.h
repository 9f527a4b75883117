#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Tween.h"

namespace game {

class BitSerializer;
class EntityController;
class IsoBodyConfig;
class JsonValue;

// Where an entity stands, which way it faces, how large it is and how fast it moves. What the player can rearrange
// keeps one place per layout of the base; the active layout says which of them counts. A moving unit gets to its next
// place at the next fixed step, and its display glides there.
class IsoBody final : public engine::Component {
  public:
    static constexpr float MAP_LIMITS = 90;
    static constexpr engine::Vector3 NOT_PLACED_POSITION{100, 100, 100};
    static constexpr std::string_view LegacyIsoBodyString = "IsoBody", IsoBodyString = "I2";

    IsoBody();
    IsoBody(const IsoBody&);  // a fresh one: the factory copies a template

    void InitOnceOnCreateNew(EntityController& entity);
    void Reset();
    void OnAddedToSimulation();
    void OnRemovedFromSimulation() { isBeingMovedByPlayer = false; }
    void OnMoveStart() { isBeingMovedByPlayer = true; }
    void OnMoveComplete();
    void MarkPositionSafeForPersistence();
    void FixedUpdate() override;  // commits the pending place

    // --- place
    engine::Vector3 position() const { return GetLayout(ActiveLayout()); }
    void position(engine::Vector3 position);        // at once for what stands, at the next step for what moves
    void ForcePosition2(engine::Vector3 position);  // at once
    void UpdatePositionAndWorldGrid(engine::Vector3 position);
    void UpdateWorldGrid(engine::Vector3 position);  // a moving unit changes its cell
    void LeaveWorldGrid();
    void TweenToPosition(engine::Vector3 position);  // the picture follows within 0.05 s
    engine::Vector3 tweenPosition() const { return m_tweenPos; }
    void tweenPosition(engine::Vector3 position);
    void KillTweens();
    void ResetPosition() { position({}); }
    void TEMP_AlignPositionWithGrid();
    void DestroyCollision() {}

    // --- layouts
    bool IsValidMultiLayout() const;  // keeps a place per layout
    bool IsPositionValid() const;
    bool IsLayoutValid(int layout) const;
    bool IsWarLayoutValid(int layout) const;
    engine::Vector3 GetLayout(int layout) const;
    void SetLayout(int layout, engine::Vector3 position);
    void InvalidateLayout(int layout, bool toWorldWar);
    void SetInvalidLayouts();  // all but the active one
    void SyncLayouts();
    void CopyLayout(int from, int to, bool fromWorldWar, bool toWorldWar);
    std::vector<engine::Vector3> GetLayoutPositions() const;
    void SetLayoutPositions(std::vector<engine::Vector3>& positions);  // takes them out of the list
    // Moves the entity to its place in the active layout, or hides it. False where it may not stand.
    bool UpdateActiveLayout();

    // --- direction
    engine::Vector3 direction() const { return m_direction; }
    void direction(engine::Vector3 direction);
    void LookAt(const EntityController* entity);
    void LookAt(engine::Vector3 point);
    void airUnitBankingLogic();

    // --- size
    engine::Vector3 box() const { return m_box; }
    void box(engine::Vector3 box) { m_box = box; }
    engine::Bounds GetBaseBounds() const { return {position(), {m_box.x / 2, m_box.y / 2, 0}}; }
    engine::Vector3 GetBaseCenter() const { return position(); }
    engine::Bounds GetBounds() const { return {position(), m_box * 0.5f}; }
    engine::Bounds GetAttackBounds() const { return GetBounds(); }
    void SetSpeed(float value) { speed = value; }
    float touchExtraPadding() const { return m_touchExtraPadding; }
    float touchExtraCornerRadius() const { return m_touchExtraCornerRadius; }
    float touchUpOffset() const { return m_touchUpOffset; }
    const IsoBodyConfig* Config() const;

    // --- the saved places: a short text, or a map in records of old players. False, logged, for a record that can't be
    // read or written; then nothing has changed.
    JsonValue GetSaveObject();
    bool LoadObject(const JsonValue& record);
    bool SetIsobodyFromString(std::string_view record);
    std::string GetSaveObjectAsString();
    JsonValue LegacyGetSaveObject() const;
    bool LoadObjectFromString(std::string_view record);
    bool LegacyLoadObject(const JsonValue& record);

    engine::Vector3 lastPosition;
    float lastUpdateDelay = 0;  // seconds of gliding still owed to the display
    engine::Vector3 lastDirection;
    float bankingAngle = 0;  // degrees: -90, 0 or 90
    float speed = 0;         // 0: it stands
    float fallSpeed = 0;
    bool isBeingMovedByPlayer = false;
    std::function<void(IsoBody&)> onChange;

  private:
    using Places = std::vector<engine::Vector3>;
    int ActiveLayout() const;
    const Places& ActivePlaces() const;
    void SerializeVersion1(BitSerializer& s, Places& home, Places& war) const;
    void PlaceAsLoaded();
    void RegisterInWorldGrid(engine::Vector3 position);

    EntityController* ec = nullptr;
    Places m_layouts, m_worldWarLayouts;
    engine::Vector3 m_box, m_nextPosition, m_direction, m_lastSafePersistedPosition, m_tweenPos;
    bool m_updatePosition = false, m_updateWorldGrid = false, m_markedOkForPersistence = false;
    float m_touchExtraPadding = 0, m_touchExtraCornerRadius = 0, m_touchUpOffset = 0;
    bool m_hasValidLastWorldPosition = false;  // the grid lists it in the cell m_lastWorldX, m_lastWorldY
    int m_lastWorldX = 0, m_lastWorldY = 0;
    engine::Tween m_tween;
};

}  // namespace game
