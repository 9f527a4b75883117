/*
 * Moves and zooms the main camera in an orthographic view. Gestures act at once, and
 * EndOfFrameUpdate adds what goes on without them: the glide after a swipe and the return of the
 * zoom. Movements end in Pan, which keeps the view on the map, and zooms in the setter of
 * OrthographicSize, which clamps them. A zoom alone doesn't correct the position, so OnPinch and
 * OnMouseScrolled call Pan after it. The free functions for speed, glide and pinch also serve
 * PerspectiveCameraHelper.
 */
#include "presentation/camera/CameraHelper.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/PresentationSettings.h"
#include "engine/Camera.h"
#include "engine/InputTimes.h"
#include "engine/SceneObject.h"
#include "presentation/input/InputObservers.h"

namespace game {
namespace {

constexpr float FRAMES_PER_SECOND = 60;  // usually

float CloseZoom() {
    return static_cast<float>(GlobalVars::CAMERA_SOFT_CLOSE_ZOOM);
}

// Returns how far a range exceeds the limit on either side. The upper side is corrected first, so the lower side wins
// if the range is too large.
float OverLimit(float low, float size, float limit) {
    // The result is to be subtracted from the position. With limit 50, a range from -60 to 40
    // gives -10 and moves up to -50. A range from -40 to 80 is too large: 30 over the top, then 20
    // back, gives 10, so it starts at -50.
    const float over = std::max(0.0f, low + size - limit);
    return over + std::min(0.0f, low - over + limit);
}

}  // namespace

// A swipe's events may span several frames, so divide by their time, which is a usual frame at least.
engine::Vector3 SwipeVelocity(engine::Vector3 way) {
    // A swipe of 5 units within 0.005 seconds counts as 300 a second, not 1000, and a time of 0
    // can't divide by zero.
    return way / std::max(engine::Input::SecondsOfMovement(), 1 / FRAMES_PER_SECOND);
}

// The factor is meant for each of 60 frames a second. A longer frame counts as several of these, or a slow machine
// would throw the map across the whole city.
engine::Vector3 GlideOn(engine::Vector3& velocity, float deltaTime) {
    // Below 1, because the sum of the series divides by 1 - factor.
    const float factor = std::clamp(GlobalVars::MUTABLE_CAMERA_DAMPENING_FACTOR, 0.0f, 0.999f);
    const float left = std::pow(factor, deltaTime * FRAMES_PER_SECOND);
    // Sums up the steps of the usual frames in closed form. With speed 600, factor 0.9 and 1/30
    // second, two frames move 9 and 8.1, together 17.1, and the speed drops to 486.
    const engine::Vector3 way = velocity * (factor * (1 - left) / (1 - factor) / FRAMES_PER_SECOND);
    velocity = velocity * left;
    return way;
}

bool IsSanePinch(float deltaPinch) {
    return std::isfinite(deltaPinch) && std::abs(1 - deltaPinch) <= GlobalVars::CAMERA_EXTREME_PINCH;
}

CameraHelper::CameraHelper() {
    OrthographicSize(CloseZoom());
}

float CameraHelper::OrthographicSize() {
    const engine::Camera* camera = engine::Camera::Main();
    return camera ? camera->OrthographicSize() : CloseZoom();
}

void CameraHelper::OrthographicSize(float size) {
    engine::Camera* camera = engine::Camera::Main();
    // A NaN would pass through std::clamp and stay in the camera, as later zooms multiply the
    // current size.
    if (!camera || !std::isfinite(size)) return;
    const auto closest = static_cast<float>(GlobalVars::CAMERA_HARD_CLOSE_ZOOM);
    const auto farthest = static_cast<float>(GlobalVars::CAMERA_HARD_FAR_ZOOM);
    // std::clamp is undefined if its lower bound exceeds the upper one, hence the std::max.
    camera->SetOrthographicSize(std::clamp(size, closest, std::max(closest, farthest)));
}

float CameraHelper::Scale() {
    return OrthographicSize() / CloseZoom();
}

void CameraHelper::Scale(float scale) {
    OrthographicSize(CloseZoom() * scale);
}

engine::Vector2 CameraHelper::Position() {
    const engine::Camera* camera = engine::Camera::Main();
    return camera ? camera->Object().Position().XY() : engine::Vector2();
}

// Moves first and corrects afterwards, since the view has to be read at the new place. A delta of
// zero still applies the limits, which is useful after a zoom.
void CameraHelper::Pan(engine::Vector3 delta) {
    engine::Camera* camera = engine::Camera::Main();
    if (!camera || !std::isfinite(delta.x) || !std::isfinite(delta.y)) return;
    engine::SceneObject& object = camera->Object();
    object.SetPosition(object.Position() + delta);
    const engine::Rect view = camera->View();
    const engine::Vector3 over{OverLimit(view.x, view.width, GlobalVars::CAMERA_MAX_PAN_X),
                               OverLimit(view.y, view.height, GlobalVars::CAMERA_MAX_PAN_Y), 0};
    if (over != engine::Vector3()) object.SetPosition(object.Position() - over);
}

void CameraHelper::EndOfFrameUpdate(float deltaTime) {
    if (!engine::Camera::Main()) return;
    const int fingers = GestureObserver::Count();
    // The zoom returns even while one finger pans, but not during a pinch, which it would work
    // against.
    if (fingers <= 1) {
        if (OrthographicSize() < CloseZoom())
            OrthographicSize(OrthographicSize() +
                             static_cast<float>(GlobalVars::CAMERA_ZOOM_RETREAT_SPEED) * deltaTime);
        if (OrthographicSize() > static_cast<float>(GlobalVars::CAMERA_SOFT_FAR_ZOOM))
            OrthographicSize(OrthographicSize() -
                             static_cast<float>(GlobalVars::CAMERA_ZOOM_ADVANCE_SPEED) * deltaTime);
    }
    // The speed of the last swipe waits, undampened, until no finger is left.
    if (fingers != 0) return;
    Glide(GlideOn(m_velocity, deltaTime));
}

// By whole pixels, like a finger: the renderer then copies what stays in view.
void CameraHelper::Glide(engine::Vector3 delta) {
    // The caller has checked that there is a main camera.
    const engine::Camera& camera = *engine::Camera::Main();
    m_restOfGlide += delta;
    // The difference of two converted points is a pure distance; the camera's own position cancels
    // out.
    const engine::Vector2 way = camera.WorldToScreen(m_restOfGlide) - camera.WorldToScreen({});
    const engine::Vector3 step =
        camera.ScreenToWorld({std::round(way.x), std::round(way.y)}) - camera.ScreenToWorld({});
    // A way of 0.4 pixels moves nothing and is kept for the next frame, while 0.7 moves a whole
    // pixel and leaves -0.3. It's taken off before Pan limits the step, so nothing piles up at the
    // edge of the map.
    m_restOfGlide -= step;
    Pan(step);
}

void CameraHelper::OnSwipe(const Gesture& gesture) {
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera) return;
    // Both points are converted before the camera moves. The camera then goes the opposite way, so
    // the ground follows the finger.
    const engine::Vector3 moved =
        camera->ScreenToWorld(gesture.Position) - camera->ScreenToWorld(gesture.Position - gesture.DeltaSwipe);
    m_velocity = SwipeVelocity(-moved);
    // What an earlier glide left over mustn't shift the next one.
    m_restOfGlide = {};
    Pan(-moved);
}

void CameraHelper::OnPinch(const Gesture& gesture) {
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera || !IsSanePinch(gesture.DeltaPinch)) return;
    const auto sumUnderFingers = [&] {
        engine::Vector3 sum;
        for (const auto& input : gesture) sum += camera->ScreenToWorld(input->Position);
        return sum;
    };
    // The sum has to be taken before and after the zoom, as it depends on the camera. If two
    // fingers lie over x 10 and 30 before it and over 8 and 24 after it, the camera moves by (40 -
    // 32) / 2 = 4, and their middle is at 20 again. This also holds when the zoom was clamped.
    const engine::Vector3 before = sumUnderFingers();
    Scale(Scale() * gesture.DeltaPinch);
    const int fingers = std::max(1, GestureObserver::Count());
    Pan((before - sumUnderFingers()) / static_cast<float>(fingers));
}

void CameraHelper::OnMouseScrolled(float delta) {
    // A delta of 0.1 leaves 90% of the size, so the view comes closer.
    OrthographicSize((1 - delta) * OrthographicSize());
    // A larger view may now reach beyond the map, and this pulls it back.
    Pan({});
}

}  // namespace game
