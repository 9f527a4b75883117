/*
 * Moves one given camera over a map, where zooming means changing its distance along z. Each new
 * position goes through PlaceCamera, which also derives the orthographic size from that distance.
 * A new helper is inactive, and gestures have no effect until SetActive turns it on. Swipes pan at
 * once and leave a speed, with which EndOfFrameUpdate glides on when no finger is down. Limits are
 * applied by Pan and UpdateZoom, but not by SetPosition or CenterOnPosition.
 */
#include "presentation/camera/PerspectiveCameraHelper.h"

#include <algorithm>
#include <cmath>

#include "core/log/Errors.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "engine/graphics/Renderer.h"
#include "presentation/camera/CameraHelper.h"
#include "presentation/input/InputObservers.h"

namespace game {
namespace {

constexpr float ROTATION_EPSILON = 0.1f;          // degrees
constexpr float VIEW_PER_DISTANCE = 0.57735027f;  // half the view's height at distance 1, for 60 degrees

void PlaceCamera(engine::Camera& camera, engine::Vector3 position) {
    if (!std::isfinite(position.x) || !std::isfinite(position.y) || !std::isfinite(position.z)) return;
    camera.Object().SetPosition(position);
    // The orthographic size is half the view's height, so a z of -1000 gives about 577. The sign
    // of z doesn't matter.
    camera.SetOrthographicSize(std::abs(position.z) * VIEW_PER_DISTANCE);
}

}  // namespace

PerspectiveCameraHelper::PerspectiveCameraHelper(engine::Camera* camera, engine::Vector3 minLimits,
                                                 engine::Vector3 maxLimits, bool panLimitScalingEnabled,
                                                 std::optional<engine::Vector3> initialPos)
    : m_camera(camera),
      m_panLimitScalingEnabled(panLimitScalingEnabled),
      m_minLimits(minLimits),
      m_maxLimits(maxLimits) {
    if (!m_camera) throw ArgumentError("Unable to initialize PerspectiveCameraHelper: camera was null or destroyed.");
    FindMirroring();
    // Needed even if the position stays the same, because it sets the size that belongs to the
    // distance.
    SetPosition(initialPos.value_or(GetPosition()));
    SetActive(false);
}

void PerspectiveCameraHelper::SetActive(bool active) {
    m_isActive = active;
    if (m_camera) m_camera->SetEnabled(active);
}

engine::Vector3 PerspectiveCameraHelper::GetPosition() const {
    return m_camera ? m_camera->Object().Position() : engine::Vector3();
}

void PerspectiveCameraHelper::SetPosition(engine::Vector3 position) {
    if (m_camera) PlaceCamera(*m_camera, position);
}

void PerspectiveCameraHelper::SetRotation(engine::Vector3 degrees) {
    if (!m_camera) return;
    m_camera->Object().SetRotation(engine::Quaternion::Euler(degrees));
    // The direction of panning depends on the rotation, so it has to be found again after each
    // turn.
    FindMirroring();
}

void PerspectiveCameraHelper::FindMirroring() {
    // The remainder treats equal angles alike: 180, -180 and 540 degrees all give 0, while 0
    // degrees gives 180 away from it.
    const float turn = std::remainder(m_camera->Object().Rotation().EulerAngles().y - 180, 360.0f);
    m_isMirrored = std::abs(turn) <= ROTATION_EPSILON;
}

void PerspectiveCameraHelper::SetLimits(engine::Vector3 minLimits, engine::Vector3 maxLimits) {
    m_minLimits = minLimits;
    m_maxLimits = maxLimits;
}

void PerspectiveCameraHelper::CenterOnPosition(engine::Vector3 position, std::function<void()> onComplete) {
    constexpr float SECONDS = 0.5f;
    // In this case onComplete never runs, so nothing may wait for it.
    if (!m_isActive || !m_camera) return;
    engine::Tween::Value<engine::Vector3>(m_camera.Get(), "position", GetPosition(), position, SECONDS,
                                          [camera = m_camera](const engine::Vector3& place) {
                                              // The camera may be destroyed during the tween, so
                                              // the callback holds the reference and checks it at
                                              // each step.
                                              if (camera) PlaceCamera(*camera, place);
                                          })
        .OnComplete(std::move(onComplete));
}

bool PerspectiveCameraHelper::IsMovable() const {
    return m_camera && m_isActive && !m_isScrollLocked;
}

void PerspectiveCameraHelper::EndOfFrameUpdate(float deltaTime) {
    if (!IsMovable()) return;
    // A factor of 1 keeps the distance and only applies its limits, for positions that were set
    // without them. It comes before Pan, whose limits depend on z.
    UpdateZoom(1);
    if (GestureObserver::Count() != 0) return;
    Pan(GlideOn(m_velocity, deltaTime));
}

void PerspectiveCameraHelper::Pan(engine::Vector3 delta) {
    if (!IsMovable()) return;
    // Turned here and not in OnSwipe, so that the swipe and the glide after it are both turned
    // exactly once.
    const float sign = m_isMirrored ? -1.0f : 1.0f;
    engine::Vector3 place = GetPosition();
    // The limits shrink with the distance, as the camera would otherwise show what is beside the map.
    const float scale = m_panLimitScalingEnabled && place.z != 0 ? m_minLimits.z / place.z : 1;
    // With a minimum z of -500 and the camera at -1000 the scale is 0.5, and a limit of 400
    // becomes 200. Should the limits cross, the minimum wins.
    place.x = std::max(std::min(place.x + delta.x * sign, m_maxLimits.x * scale), m_minLimits.x * scale);
    place.y = std::max(std::min(place.y + delta.y * sign, m_maxLimits.y * scale), m_minLimits.y * scale);
    SetPosition(place);
}

// The point at this depth before the camera; behind it, when the depth is negative.
engine::Vector3 PerspectiveCameraHelper::ScreenToWorld(engine::Vector2 pixel, float depth) const {
    const engine::Vector2 screen = engine::Renderer::DrawableSize();
    // Without a screen both points of a swipe are the same, and it moves nothing. The caller
    // checks the camera, which is used below.
    if (screen.y <= 0) return GetPosition();
    // The size of a pixel at this depth: the height of the view there, divided by that of the
    // screen.
    const float unit = depth * VIEW_PER_DISTANCE * 2 / screen.y;
    const engine::Vector3 view{(pixel.x - screen.x / 2) * unit, (pixel.y - screen.y / 2) * unit, depth};
    return GetPosition() + m_camera->Object().Rotation() * view;
}

void PerspectiveCameraHelper::OnSwipe(const Gesture& gesture) {
    if (!m_isActive || !m_camera) return;
    // With a negative z the points lie behind the camera, so their difference already runs against
    // the finger and needs no minus. At z -1000 and 1000 pixels of height, an unturned camera
    // moves by about -11.5 in x for 10 pixels to the right.
    const float depth = GetPosition().z;
    const engine::Vector3 moved =
        ScreenToWorld(gesture.Position, depth) - ScreenToWorld(gesture.Position - gesture.DeltaSwipe, depth);
    m_velocity = SwipeVelocity(moved);
    Pan(moved);
}

void PerspectiveCameraHelper::OnPinch(const Gesture& gesture) {
    if (IsMovable() && IsSanePinch(gesture.DeltaPinch)) UpdateZoom(gesture.DeltaPinch);
}

void PerspectiveCameraHelper::OnMouseScrolled(float delta) {
    // A delta of 0.1 brings the camera to 90% of its distance.
    if (IsMovable()) UpdateZoom(1 - delta);
}

void PerspectiveCameraHelper::UpdateZoom(float deltaZoomAmount) {
    engine::Vector3 place = GetPosition();
    // The minimum is the nearer end and, for a negative z, the larger number. With limits of -500
    // and -2000, a camera at -1000 and a factor of 0.4 would come to -400 and stops at -500.
    place.z = std::max(std::min(place.z * deltaZoomAmount, m_minLimits.z), m_maxLimits.z);
    SetPosition(place);
}

}  // namespace game
