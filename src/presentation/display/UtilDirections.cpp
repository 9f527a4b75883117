/*
 * Names the direction of a facing, chooses the colours of the two sides in a battle, and decides
 * which entities count as vehicles. For a direction the facing is brought to length 1, the sign of
 * x picks one half of the circle, and a table of falling bounds for y picks the name within it.
 * The functions keep no state; colours and the vehicle test depend on the running game and on the
 * entity given.
 */
#include "presentation/display/UtilDirections.h"

#include <span>

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityController.h"

namespace game::Util {

namespace {

// The name applies when the direction's north-west component exceeds `above`.
struct DirectionStep {
    float above;
    TagEnum name;
};

// The steps must be sorted from the highest bound to the lowest, as the first match wins. A y
// equal to a bound falls through to the next step, and what lies below all bounds gets
// `otherwise`.
TagEnum NameOf(std::span<const DirectionStep> steps, float y, TagEnum otherwise) {
    for (const DirectionStep& step : steps)
        if (y > step.above) return step.name;
    return otherwise;
}

// clang-format off
constexpr DirectionStep SIXTEEN_FORWARD[] = {
    {0.981f, TagEnum::nw}, {0.831f, TagEnum::nw_n}, {0.555f, TagEnum::n}, {0.195f, TagEnum::n_ne},
    {-0.195f, TagEnum::ne}, {-0.555f, TagEnum::ne_e}, {-0.831f, TagEnum::e}, {-0.981f, TagEnum::e_se}};
// Same bounds as in the forward half, mirrored. They are close to the cosines of 11.25, 33.75,
// 56.25 and 78.75 degrees from north-west, so each name covers 22.5 degrees with its direction in
// the middle.
constexpr DirectionStep SIXTEEN_BACKWARD[] = {
    {0.981f, TagEnum::nw}, {0.831f, TagEnum::w_nw}, {0.555f, TagEnum::w}, {0.195f, TagEnum::w_sw},
    {-0.195f, TagEnum::sw}, {-0.555f, TagEnum::s_sw}, {-0.831f, TagEnum::s}, {-0.981f, TagEnum::se_s}};
// clang-format on

}  // namespace

TagEnum GetDirectionFromV3(engine::Vector3 facing, bool northSouth, bool eastWest, bool sixteen) {
    using enum TagEnum;
    const engine::Vector3 v = facing.Normalized();
    // A facing of (1, 0, 0) has y = 0, which isn't above 0.195 but above -0.195, and so gives ne.
    // At x = 0, y is 1 or -1 for a flat facing, and both halves agree on nw or se.
    if (sixteen) return NameOf(v.x >= 0 ? SIXTEEN_FORWARD : SIXTEEN_BACKWARD, v.y, se);
    if (v.x >= 0) {
        // Without pictures for a point in between, its range is split at 0.707 between the
        // neighbours. For y = 0.8 the name is n or else nw, for y = 0.5 it is n or else ne.
        const DirectionStep steps[] = {{0.92f, nw},  {0.707f, northSouth ? n : nw}, {0.38f, northSouth ? n : ne},
                                       {-0.38f, ne}, {-0.707f, eastWest ? e : ne},  {-0.92f, eastWest ? e : se}};
        return NameOf(steps, v.y, se);
    }
    // In this half the flags change places: west lies next to nw, and south next to se.
    const DirectionStep steps[] = {{0.92f, nw},  {0.707f, eastWest ? w : nw},    {0.38f, eastWest ? w : sw},
                                   {-0.38f, sw}, {-0.707f, northSouth ? s : sw}, {-0.92f, northSouth ? s : se}};
    return NameOf(steps, v.y, se);
}

// In a replay the place says nothing about the side, so the ids of the players are compared. If
// either model is missing, the local player counts as attacking.
static bool IsLocalPlayerDefending() {
    if (!Main::IsInReplay()) return Main::IsAtPeacefulHome() || Main::IsInHomeDefense();
    const PlayerModel* defender = BattleMgr::GetDefenderModel();
    return defender && Main::pm() && defender->id() == Main::pm()->id();
}

engine::Color GetAttackerColor() {
    return IsLocalPlayerDefending() ? GlobalVars::BadGuyColor : GlobalVars::GoodGuyColor;
}

engine::Color GetDefenderColor() {
    return IsLocalPlayerDefending() ? GlobalVars::GoodGuyColor : GlobalVars::BadGuyColor;
}

bool IsVehicle(const EntityController& entity) {
    using enum TagEnum;
    if (entity.IsAirUnit()) return true;
    for (const TagEnum tag :
         {heavytank, merc_industrial_heavytank, defender_merc_industrial_heavytank, defender_heavytank,
          event_paratrooper_car, armoredcar, attack_heli, apc, support_heli, event_hato, vehicle})
        if (entity.HasTag(tag)) return true;
    // Some units turn into vehicles as they rise: supply wagons from level 4, cavalry from level
    // 6, ranged cavalry from level 7.
    const int unitLevel = entity.GetLevel();
    return (entity.HasTag(supplywagon) && unitLevel > 3) ||
           ((entity.HasTag(cavalry) || entity.HasTag(defender_cavalry)) && unitLevel > 5) ||
           (entity.HasTag(rangedcav) && unitLevel > 6);
}

}  // namespace game::Util
