/*
 * Moves an entity's picture from frame to frame while its IsoBody advances in fixed steps.
 * DoUpdate2 glides the picture between the body's last two positions, turns it towards the body's
 * direction and banks air units away from the peaceful home. Turning and banking don't redraw:
 * they set m_refreshDisplay, and DoUpdate2 answers with at most one UpdateDisplayState at its end.
 * ForcePosition skips the gliding and places picture, shadow and dust at once.
 */
#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "presentation/display/Display.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/DisplayStateHelper.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/display/UtilDirections.h"
#include "world/entity/EntityController.h"

// Between the fixed steps: units glide, turn and lean into their curves.
namespace game {

namespace {

constexpr float CORRECTION_ANGLE = 48, BANK_ANGLE_FULL = 45, BANK_ANGLE_HALF = 15;
// A turn is spread over TURN_SECONDS, but the facing is worked out anew only once per TURN_PERIOD.
constexpr float TURN_SECONDS = 0.5f, TURN_PERIOD = 0.13f;

// Clockwise.
constexpr std::array DIRECTIONS{TagEnum::n,  TagEnum::n_ne, TagEnum::ne, TagEnum::ne_e, TagEnum::e,  TagEnum::e_se,
                                TagEnum::se, TagEnum::se_s, TagEnum::s,  TagEnum::s_sw, TagEnum::sw, TagEnum::w_sw,
                                TagEnum::w,  TagEnum::w_nw, TagEnum::nw, TagEnum::nw_n};
// Signed, because differences of indices can be negative. Stepping by index also relies on
// neighbours in the table being neighbouring directions.
constexpr int DIRECTION_COUNT = static_cast<int>(DIRECTIONS.size());

int IndexOfDirection(TagEnum name) {
    const auto found = std::ranges::find(DIRECTIONS, name);
    // A name that isn't in the table counts as north, index 0.
    return found == DIRECTIONS.end() ? 0 : static_cast<int>(found - DIRECTIONS.begin());
}

}  // namespace

void Display::interpolatedPosition(engine::Vector3 screenPosition) {
    // Kept without zDepthOffset, so Glide can compare it with a plain screen position.
    m_localPosition = screenPosition;
    if (display)
        display->SetLocalPosition(screenPosition + engine::Vector3{0, 0, zDepthOffset});
    else if (!std::exchange(m_hasLoggedError, true))
        DBG::Log("Error interpolating position. Exception: the display root is missing", DBG::ERROR);
}

void Display::interpolatedDirection(engine::Vector3 facing) {
    m_localDirection = facing;
    const TagEnum name = DetermineDirectionName();
    // A new facing within the same named direction needs no other picture, so no refresh is
    // requested.
    if (name == m_currentDirectionName) return;
    m_refreshDisplay = true;
    m_currentDirectionName = name;
}

TagEnum Display::DetermineDirectionName() const {
    return Util::GetDirectionFromV3(m_localDirection, config && config->northSouthAssets,
                                    !config || config->eastWestAssets, ec->UseSixteenDirections());
}

void Display::DoUpdate2() {
    const IsoBody* body = ec->isobody;
    if (body && body->speed > 0 && !body->isBeingMovedByPlayer) {
        Glide();
        Turn(engine::Clock::DeltaTime());
        if (ec->IsAirUnit() && !Main::IsAtPeacefulHome() && !GlobalVars::isInBattleCompletion()) Bank();
    }
    // The flag is cleared before the call, so a refresh requested during the update is kept for
    // the next frame.
    if (std::exchange(m_refreshDisplay, false)) ec->UpdateDisplayState();
}

void Display::Glide() {
    IsoBody& body = *ec->isobody;
    const float step = Main::FIXED_UPDATE_TIME;
    body.lastUpdateDelay = std::clamp(body.lastUpdateDelay - engine::Clock::DeltaTime(), 0.0f, step);
    // The delay runs down from a full step to 0, which leads from lastPosition to position. With a
    // quarter of the step left, the picture is still a quarter of the way back.
    const engine::Vector3 place = engine::Lerp(body.position(), body.lastPosition, body.lastUpdateDelay / step);
    const engine::Vector3 screen = IsoTransform::iso2Screen(place);
    constexpr float NOT_WORTH_IT = 1;
    // Shifts of up to one screen unit are left out. As m_localPosition then stays as it was, small
    // shifts add up until they count, and a slow unit still moves.
    if ((screen - m_localPosition).LengthSquared() <= NOT_WORTH_IT) return;
    interpolatedPosition(screen);
    if (ec->entityId == TagEnum::leagueBoat) return;
    // Height 0 keeps the shadow on the ground below a flying unit.
    if (shadow) shadow->SetLocalPosition(IsoTransform::iso2Screen({place.XY(), 0}));
    if (vehicleDust) vehicleDust->SetLocalPosition(screen + engine::Vector3{0, 0, GetLayerDepth(LAYER_VEHICLE_DUST)});
    if (generalGlow) generalGlow->SetLocalPosition({});
    if (generalLevel) generalLevel->SetLocalPosition({0, GeneralLevelHeight(), 0});
}

void Display::Turn(float seconds) {
    m_turnRefresh -= seconds;
    m_turnTimeDelta += seconds;
    if (m_turnRefresh > 0) return;
    const IsoBody& body = *ec->isobody;
    // After 0.25 seconds the share is 0.5, halfway from the last direction to the new one. From
    // 0.5 seconds on it stays at 1.
    const float share = std::clamp(m_turnTimeDelta, 0.0f, TURN_SECONDS) / TURN_SECONDS;
    interpolatedDirection(engine::Lerp(body.lastDirection, body.direction(), share).Normalized());
    m_turnRefresh = TURN_PERIOD;
}

void Display::Bank() {
    const float missing = ec->isobody->bankingAngle - m_bankingAngle;
    // Approaches the body's angle by a fixed amount per call, with the sign of what is missing.
    // The tolerance stops this when the two are practically equal.
    if (std::fabs(missing) > 0.000001f)
        m_bankingAngle += std::copysign(CORRECTION_ANGLE * Main::FIXED_UPDATE_TIME, missing);
    // Turn may have jumped over several directions, so the name is taken back to one step from the
    // last one shown. That one is stored only afterwards, for the next frame.
    m_currentDirectionName = GetSmoothedDirectionName(m_lastDirectionName, m_currentDirectionName);
    DoBankDirectionUpdate();
    m_lastDirectionName = m_currentDirectionName;
}

TagEnum Display::GetSmoothedDirectionName(TagEnum from, TagEnum to) {
    if (from == to) return from;
    const int start = IndexOfDirection(from);
    // Takes the shorter way round. From n (0) to se (6) it is 6 steps clockwise against 10, so the
    // result is n_ne. To w (12) it is 12 against 4, so it is nw_n. An exact half turn goes
    // anticlockwise. Adding the count keeps the remainder from being negative.
    const int clockwise = (IndexOfDirection(to) - start + DIRECTION_COUNT) % DIRECTION_COUNT;
    const int step = DIRECTION_COUNT - clockwise > clockwise ? 1 : -1;
    return DIRECTIONS[static_cast<size_t>((start + step + DIRECTION_COUNT) % DIRECTION_COUNT)];
}

void Display::DoBankDirectionUpdate() {
    using enum TagEnum;
    const bool mirrored =
        m_localDirection.y > m_localDirection.x && m_currentDirectionName != n && m_currentDirectionName != s;
    // For these facings left and right change places: an angle of 20 gives BANK_RIGHT_HALF
    // normally and BANK_LEFT_HALF here.
    const float angle = mirrored ? -m_bankingAngle : m_bankingAngle;
    bankDirection = angle < -BANK_ANGLE_FULL   ? BANK_LEFT_FULL
                    : angle < -BANK_ANGLE_HALF ? BANK_LEFT_HALF
                    : angle > BANK_ANGLE_FULL  ? BANK_RIGHT_FULL
                    : angle > BANK_ANGLE_HALF  ? BANK_RIGHT_HALF
                                               : BANK_NONE;
    // The angle changes often, but only another of the five stages needs a new picture.
    if (bankDirection == m_lastBankDirection) return;
    m_refreshDisplay = true;
    m_lastBankDirection = bankDirection;
}

void Display::ForcePosition(engine::Vector3 isoPosition) {
    interpolatedPosition(IsoTransform::iso2Screen(isoPosition));
    UpdateShadowPosition(isoPosition);
    UpdateVehicleDustPosition();
}

void Display::DoWarpInTween(float duration) {
    // Sets the start outright, whatever scale an earlier warp has left. Only the width grows.
    display->SetLocalScale({0, 1, 1});
    engine::Tween::Scale(display.Get(), {1, 1, 1}, duration);
}

void Display::DoWarpOutTween(float duration) {
    display->SetLocalScale({1, 1, 1});
    engine::Tween::Scale(display.Get(), {0, 1, 1}, duration);
}

void Display::FadeIn(std::function<void()> completion, float time) {
    displayStateHelper->FadeIn(std::move(completion), time);
}

void Display::FadeOut(std::function<void()> completion) {
    // The helper fades the body alone, so shadow and dust have to disappear at once.
    HideShadow();
    HideVehicleDust();
    displayStateHelper->FadeOut(std::move(completion));
}

}  // namespace game
