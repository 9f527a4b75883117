/*
 * Hands out places around a target so that its attackers don't stack up on one point. A static
 * table counts the slots taken per target; each request turns its slot into an angle away from the
 * unit's line of approach, and then into a point at the wanted distance. Ground units get a random
 * jitter and a distance measured from the target's edge, hovering aircraft a fixed spacing on a
 * circle around its centre. The counters outlive a battle unless Reset clears them.
 */
#include "battle/ai/TroopSpreader.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "core/random/UtilRandom.h"
#include "engine/Trig.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"

namespace game {

namespace {

constexpr float SPREAD_MAX_DELTA = engine::PI / 3, AIRHOVER_RADIANS_SPACING = engine::PI / 32;
constexpr int32_t NUM_GROUND_PLACEMENTS = 10, NUM_AIRHOVER_PLACEMENTS = 20;

// The slots taken so far, by the target's reference. Never iterated.
std::unordered_map<uint64_t, int32_t>& SpreadCounters() {
    static std::unordered_map<uint64_t, int32_t> counters;
    return counters;
}

uint64_t SpreadKey(const EntityController& target) {
    return EntityController::Ref::FromBase(target).Id();
}

// -1, 2, -3, 4 and so on: negative slots lie to the left.
float TakeSlot(const EntityController& target, int32_t limit) {
    // A target without an entry starts at 0. With a limit of 10 the slots run -1, 2, -3 up to 10
    // and -11; the counter is then 11, above the limit, and the next request starts again at -1.
    int32_t& counter = SpreadCounters()[SpreadKey(target)];
    if (counter > limit) counter = 0;
    const bool isLeft = counter++ % 2 == 0;
    return static_cast<float>(isLeft ? -counter : counter);
}

engine::Vector2 DirectionOfAngle(float angle) {
    return {engine::Cos(angle), engine::Sin(angle)};
}

}  // namespace

engine::Vector2 TroopSpreader::RequestPosition(const EntityController& source, const EntityController& target,
                                               engine::Vector3 fromPosition, float range) {
    const engine::Bounds bounds = target.GetAttackBounds();
    const engine::Vector3 center = Util::V2D(bounds.center), position = source.isobody->position();
    const engine::Vector2 approach = (fromPosition - center).XY();
    const float slot = TakeSlot(target, NUM_GROUND_PLACEMENTS);
    // Drawn before the distance is chosen, so each request uses one battle number whichever case
    // applies. A draw that depended on the case would shift every later random result. The jitter
    // is at most 12 degrees either way.
    const float jitter = Util::RandomFloatBetweenForBattle(-0.2f * SPREAD_MAX_DELTA, 0.2f * SPREAD_MAX_DELTA);
    // Wider units get fewer slots and so larger steps. With range 3 and a box 50 wide, (3 + 2) *
    // 40 / 50 gives 4 slots in a half turn, or 45 degrees each. The lower bound of 1 avoids
    // dividing by a zero width.
    const float slotsInHalfTurn = (range + 2) * 40 / std::max(1.0f, source.isobody->box().x);
    // Slot 2 of 4 would be 90 degrees; the remainder by 60 leaves 30. fmod keeps the sign, so left
    // slots stay left, and a unit isn't sent round to the far side.
    const float offset = std::fmod(slot / slotsInHalfTurn * engine::PI, SPREAD_MAX_DELTA);
    const engine::Vector2 direction = DirectionOfAngle(engine::Atan2(approach.y, approach.x) + offset + jitter);
    const float divisor = Util::DominantComponent(direction);

    // A ranged unit that is in range already keeps its distance.
    const bool staysPut =
        source.IsRangedUnit() && range > Util::GetDistanceFromObjectBoundry(bounds.extents.x, center, position);
    // Dividing by the direction's component stretches the half-width to where the ray leaves a
    // square: a half-width of 2 and a divisor of 0.8 give 2.5, and a range of 3 makes 5.5. A unit
    // that stays put has its present distance rescaled for the new direction instead.
    const float distance =
        staysPut ? std::abs(Util::DominantComponent(approach) * engine::Vector3::Distance(center, position) / divisor)
                 : std::abs(bounds.extents.x / divisor) + range;
    return center.XY() + direction * distance;
}

engine::Vector2 TroopSpreader::RequestPositionAirHover(const EntityController& target, engine::Vector3 fromPosition,
                                                       float range) {
    const engine::Vector2 center = target.GetAttackBounds().center.XY(), approach = fromPosition.XY() - center;
    const float offset = TakeSlot(target, NUM_AIRHOVER_PLACEMENTS) * AIRHOVER_RADIANS_SPACING;
    // Each slot adds 5.625 degrees, so slot -1 lies that far to one side and slot 20 lies 112.5
    // degrees to the other.
    return center + DirectionOfAngle(engine::Atan2(approach.y, approach.x) + offset) * range;
}

void TroopSpreader::ReleasePosition(const EntityController& target) {
    // A counter of 3 drops to 2, so the next request gets slot -3 again. A target without an entry
    // is left alone, as it has nothing to give back.
    if (const auto found = SpreadCounters().find(SpreadKey(target)); found != SpreadCounters().end()) --found->second;
}

void TroopSpreader::FreeTarget(const EntityController& target) {
    SpreadCounters().erase(SpreadKey(target));
}

void TroopSpreader::Reset() {
    SpreadCounters().clear();
}

}  // namespace game
