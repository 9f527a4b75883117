/*
 * Keeps an entity's place, facing and grid cell in step. For what moves, position() only notes the
 * target and turns the entity; the next FixedUpdate moves the grid listing if asked and then
 * writes the place, so reads in between still give the old one. What stands, or is dragged by the
 * player, goes through ForcePosition2 at once. InitOnceOnCreateNew has to come first, since speed
 * and size are read through the entity.
 */
#include "presentation/display/IsoBody.h"

#include <cmath>

#include "app/Main.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBodyConfig.h"
#include "presentation/display/IsoTransform.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGrid.h"

namespace game {

IsoBody::IsoBody()
    : m_layouts(static_cast<size_t>(GlobalVars::numLayouts)),
      m_worldWarLayouts(static_cast<size_t>(GlobalVars::numWorldWarLayouts)) {}

IsoBody::IsoBody(const IsoBody&) : IsoBody() {}

void IsoBody::InitOnceOnCreateNew(EntityController& entity) {
    ec = &entity;
    Reset();
}

void IsoBody::Reset() {
    m_hasValidLastWorldPosition = m_updateWorldGrid = m_markedOkForPersistence = m_updatePosition = false;
    bankingAngle = 0;
    const IsoBodyConfig* config = Config();
    if (!config) return;
    speed = config->speed;
    fallSpeed = config->fallSpeed;
    m_box = config->box;
    m_touchExtraPadding = config->touchExtraPadding;
    m_touchExtraCornerRadius = config->touchExtraCornerRadius;
    m_touchUpOffset = config->touchUpOffset;
}

const IsoBodyConfig* IsoBody::Config() const {
    return ec && ec->c ? ec->c->isoBodyConfig.get() : nullptr;
}

void IsoBody::OnAddedToSimulation() {
    isBeingMovedByPlayer = false;
    MarkPositionSafeForPersistence();
    if (speed <= 0) return;
    // Leaving first makes the registration start afresh; the flag then tells whether the place
    // lies in a valid cell.
    LeaveWorldGrid();
    RegisterInWorldGrid(position());
    if (m_hasValidLastWorldPosition) return;
    DBG::Log("{0} entered the city outside of the grid, and goes to its middle", DBG::ERROR, DBG::World, ec->entityId);
    ec->ForcePosition({});
}

void IsoBody::OnMoveComplete() {
    isBeingMovedByPlayer = false;
    MarkPositionSafeForPersistence();
}

void IsoBody::MarkPositionSafeForPersistence() {
    m_lastSafePersistedPosition = position();
    m_markedOkForPersistence = true;
}

// --- place

void IsoBody::position(engine::Vector3 position) {
    const engine::Vector3 current = this->position();
    if (speed == 0 || isBeingMovedByPlayer) {
        ForcePosition2(position);
    } else if ((position - current).LengthSquared() > 0) {
        m_nextPosition = position;
        direction(position - current);
        m_updatePosition = true;
    }
    if (onChange) onChange(*this);
}

void IsoBody::ForcePosition2(engine::Vector3 position) {
    m_tweenPos = position;
    if (ec && ec->display) ec->display->ForcePosition(position);
    lastPosition = position;
    SetLayout(ActiveLayout(), position);
    // A step still pending from position() would otherwise carry the entity on to its earlier
    // target.
    m_nextPosition = position;
    lastUpdateDelay = 0;
    if (ec) ec->UpdateGroupPositions();
}

void IsoBody::FixedUpdate() {
    if (!m_updatePosition) return;
    m_updatePosition = false;
    if (m_updateWorldGrid) {
        m_updateWorldGrid = false;
        UpdateWorldGrid(m_nextPosition);
    }
    lastPosition = position();
    SetLayout(ActiveLayout(), m_nextPosition);
    lastUpdateDelay += engine::Clock::DeltaTime();
}

void IsoBody::UpdatePositionAndWorldGrid(engine::Vector3 position) {
    // FixedUpdate looks at this flag only with a pending place, so a call with the current place
    // leaves it set for the next real move.
    m_updateWorldGrid = true;
    this->position(position);
}

void IsoBody::UpdateWorldGrid(engine::Vector3 position) {
    if (speed > 0) RegisterInWorldGrid(position);
}

// Exactly the cell in which the unit is listed is remembered, so that it never stands in two.
void IsoBody::RegisterInWorldGrid(engine::Vector3 position) {
    const int x = World::GamePosToWorldPosX(position), y = World::GamePosToWorldPosY(position);
    if (m_hasValidLastWorldPosition && x == m_lastWorldX && y == m_lastWorldY) return;
    // Comes before the validity check, so a unit that walks off the grid is listed nowhere.
    LeaveWorldGrid();
    if (!World::IsValid(x, y)) return;
    World::AddUnit(x, y, *ec);
    m_hasValidLastWorldPosition = true;
    m_lastWorldX = x;
    m_lastWorldY = y;
}

void IsoBody::LeaveWorldGrid() {
    // Uses the remembered cell, as the place may have moved on; clearing the flag makes a second
    // call do nothing.
    if (std::exchange(m_hasValidLastWorldPosition, false)) World::RemoveUnit(m_lastWorldX, m_lastWorldY, *ec);
}

void IsoBody::TweenToPosition(engine::Vector3 position) {
    constexpr float SECONDS = 0.05f;
    // The new place counts at once; only the picture glides, from where it was last tweened or
    // forced.
    SetLayout(ActiveLayout(), position);
    m_tween = engine::Tween::Value<engine::Vector3>(this, "tweenPosition", m_tweenPos, position, SECONDS,
                                                    [this](const engine::Vector3& place) { tweenPosition(place); });
}

void IsoBody::tweenPosition(engine::Vector3 position) {
    m_tweenPos = position;
    if (ec && ec->display) ec->display->interpolatedPosition(IsoTransform::iso2Screen(position));
}

void IsoBody::KillTweens() {
    m_tween.Stop();
}

void IsoBody::TEMP_AlignPositionWithGrid() {
    // Rounds to the nearest half, then puts the centre of an even size between whole numbers and
    // that of another size on one, shifting up where needed. With size 2, 3.2 becomes 3 and then
    // 3.5; with size 3, 3.4 becomes 3.5 and then 4.
    const auto align = [](float place, float size) {
        const float half = std::nearbyint(place * 2) / 2;
        const bool isWhole = half == std::floor(half), isEven = std::fmod(size, 2.0f) == 0;
        return isWhole == isEven ? half + 0.5f : half;
    };
    const engine::Vector3 place = position();
    position({align(place.x, m_box.x), align(place.y, m_box.y), place.z});
}

// --- direction

void IsoBody::direction(engine::Vector3 direction) {
    lastDirection = m_direction;
    m_direction = direction.Normalized();
    if (!ec) return;
    if (ec->display) ec->display->MarkDirectionDirty();
    if (ec->IsAirUnit() && !Main::IsAtPeacefulHome()) airUnitBankingLogic();
}

void IsoBody::airUnitBankingLogic() {
    const engine::Vector3 l = lastDirection, c = m_direction;
    // For flat unit vectors this is half the sine of twice the turning angle. A turn from (1, 0)
    // to (0.71, 0.71) gives about -0.5 and banks by -90; straight on, a right angle and a full
    // reversal give 0, and past a right angle the sign flips.
    const float turn = (c.x * l.y - c.y * l.x) * (c.x * l.x + c.y * l.y);
    bankingAngle = turn < -0.1f ? -90 : turn > 0.1f ? 90 : 0;
}

void IsoBody::LookAt(const EntityController* entity) {
    if (!entity || !entity->isobody) return DBG::Log("null_go", DBG::SEVERE);
    direction(entity->isobody->position() - position());
}

void IsoBody::LookAt(engine::Vector3 point) {
    // The height is dropped, so a point above or below doesn't tilt the facing.
    direction({(point - position()).XY(), 0});
}

}  // namespace game
