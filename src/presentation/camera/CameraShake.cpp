/*
 * Shakes a camera by random offsets that shrink with time, and fits a camera's viewport into a
 * range of aspect ratios. While shaking, each update takes back the previous offset before it adds
 * a new one, so movements made by others in between are kept. The fitting runs with every update
 * and thereby follows a resized window.
 */
#include "presentation/camera/CameraShake.h"

#include "config/settings/GlobalVars.h"
#include "core/random/UtilRandom.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Renderer.h"

namespace game {
namespace {

engine::Vector3 RandomPointInUnitSphere() {
    engine::Vector3 point;
    // Points in the corners of the cube are drawn again, so no direction is preferred.
    do {
        point.x = Util::RandomFloatBetween(-1, 1);
        point.y = Util::RandomFloatBetween(-1, 1);
        point.z = Util::RandomFloatBetween(-1, 1);
    } while (point.LengthSquared() > 1);
    return point;
}

}  // namespace

void CameraShake::Shake() {
    Shake(DEFAULT_SHAKE_INTENSITY, DEFAULT_SHAKE_DECAY);
    m_lastShakeOffset = {};
}

void CameraShake::Shake(float newIntensity, float newDecay) {
    intensity = newIntensity;
    decay = newDecay;
}

void CameraShake::Update(float seconds) {
    if (intensity <= 0 || GlobalVars::isInReplayPausedState) return;
    // Without its z, the offset leaves the camera's distance to the scene alone.
    const engine::Vector3 offset((RandomPointInUnitSphere() * intensity).XY());
    Object().SetPosition(Object().Position() - m_lastShakeOffset + offset);
    m_lastShakeOffset = offset;
    // With the defaults, 2 / 12 gives a shake of about a sixth of a second.
    intensity -= decay * seconds;
}

engine::Rect CameraRatioControl::FitView(engine::Vector2 screen) const {
    if (screen.x <= 0 || screen.y <= 0) return {0, 0, 1, 1};
    const float shape = screen.x / screen.y;
    // Too narrow: a square screen has shape 1, so 1 / (4/3) gives a height of 0.75 with bars of
    // 0.125 above and below.
    if (const float height = shape / minRatio(); height < 1) return {0, (1 - height) * 0.5f, 1, height};
    // Too wide: 2000 by 900 pixels give a width of 0.8 with bars of 0.1 on the left and right.
    if (const float width = maxRatio() / shape; width < 1) return {(1 - width) * 0.5f, 0, width, 1};
    return {0, 0, 1, 1};
}

void CameraRatioControl::ResizeCamera(engine::Camera& camera) const {
    const engine::Vector2 screen = engine::Renderer::DrawableSize();
    const engine::Rect view = FitView(screen);
    camera.SetViewport(view);
    CurrentWindowSize = {view.width * screen.x, view.height * screen.y};
}

void CameraRatioControl::Update(float) {
    if (auto* camera = GetComponent<engine::Camera>()) ResizeCamera(*camera);
}

}  // namespace game
