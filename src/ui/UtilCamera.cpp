/*
 * Moves, zooms, shakes and locks the main camera. Zooms and glides are tweens that report to an
 * optional callback when they end; LookAt alone jumps at once. Places in the world are isometric
 * and pass through IsoTransform before the camera gets them. Without a main camera these functions
 * do nothing, and a callback given to them is never called, so a caller must not rely on it for a
 * step that has to happen.
 */
#include "ui/UtilCamera.h"

#include "app/Main.h"
#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/Pending.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "presentation/CameraHelper.h"
#include "presentation/CameraShake.h"
#include "presentation/GameInputArbitrator.h"
#include "presentation/IsoBody.h"
#include "presentation/IsoTransform.h"
#include "world/EntityController.h"

namespace game::Util {
namespace {

constexpr float GLIDE_SECONDS = 0.5f, ZOOM_SECONDS = 0.8f;
// Entering goes from 1000 down to 800. Leaving adds 200 to the present size, so from 800 it ends
// at 1000.
constexpr float ZOOM_AT_HOME = 800, ZOOM_BEFORE_ENTERING = 1000, ZOOM_STEP_ON_LEAVING = 200;

// In real time: entering a world looks the same at every speed of the game.
void ZoomCamera(engine::Camera& camera, float to, CameraAction onComplete) {
    engine::Tween::Value<float>(&camera, "zoom", camera.OrthographicSize(), to, ZOOM_SECONDS,
                                [&camera](float size) { camera.SetOrthographicSize(size); })
        .With(engine::Ease::QuadOut)
        .InRealTime()
        .OnComplete(std::move(onComplete));
}

// The entity must have an isobody; it isn't tested here.
engine::Vector3 PlaceOnScreen(const EntityController& entity) {
    return IsoTransform::iso2Screen(entity.isobody->position());
}

void EndFollowing(const CameraAction& onComplete) {
    // Input returns before the callback runs, so a callback that switches it off again has the
    // last word.
    GameInputArbitrator::EnableInput();
    if (onComplete) onComplete();
}

}  // namespace

void DoEnterWorldZoomIn(CameraAction onComplete) {
    engine::Camera* camera = engine::Camera::Main();
    if (!camera) return;
    PENDING("merchant: the first time, the camera goes on to where he stands");
    // Set at once, so that the zoom starts from the same size whatever the camera showed before.
    camera->SetOrthographicSize(ZOOM_BEFORE_ENTERING);
    ZoomCamera(*camera, ZOOM_AT_HOME, std::move(onComplete));
}

void DoLeaveWorldZoomOut(CameraAction onComplete) {
    engine::Camera* camera = engine::Camera::Main();
    if (camera) ZoomCamera(*camera, camera->OrthographicSize() + ZOOM_STEP_ON_LEAVING, std::move(onComplete));
}

void CenterCameraOnPosition(engine::Camera& camera, engine::Vector3 position, CameraAction onComplete) {
    // Unlike the zoom, this glide isn't set to real time.
    engine::Tween::Move(&camera.Object(), position, GLIDE_SECONDS)
        .With(engine::Ease::QuadOut)
        .OnComplete(std::move(onComplete));
}

void CenterCameraOnIsoPosition(engine::Vector3 isoPosition, CameraAction onComplete) {
    if (engine::Camera* camera = engine::Camera::Main())
        CenterCameraOnPosition(*camera, IsoTransform::iso2Screen(isoPosition), std::move(onComplete));
}

// A tween, not a task: a pause of the application would end a task and leave touches off.
void CameraFollowEntity(EntityController& entity, float time, CameraAction onComplete) {
    engine::Camera* camera = engine::Camera::Main();
    // Must come before input is switched off: with no tween to end, nothing here would switch it
    // on again.
    if (!camera) return;
    GameInputArbitrator::DisableInput();
    // Each step starts a new half-second glide towards where the entity is by then, so the camera
    // trails it softly. If the entity goes away, the steps do nothing, but the tween runs to its
    // end and input returns.
    engine::Tween::Run(camera, "follow", time, [entity = engine::Ref<EntityController>(&entity)](float) {
        if (entity && entity->isobody) CenterCameraOnIsoPosition(entity->isobody->position());
    }).OnComplete([onComplete = std::move(onComplete)] { EndFollowing(onComplete); });
}

void LookAt(const EntityController& entity) {
    if (engine::Camera* camera = engine::Camera::Main()) camera->Object().SetPosition(PlaceOnScreen(entity));
}

void LookAtAndZoom(const EntityController& entity, float size) {
    // The isobody is read before the camera is looked for, so the entity needs one even when there
    // is no camera.
    CenterCameraOnIsoPosition(entity.isobody->position());
    CameraHelper::OrthographicSize(size);
}

engine::Vector3 GetCameraIsoPosition() {
    const engine::Camera* camera = engine::Camera::Main();
    // Without a camera the result is the zero vector, which can't be told from a camera that
    // stands at the origin.
    return camera ? IsoTransform::screen2Iso(camera->Object().Position()) : engine::Vector3{};
}

void LockCamera() {
    GameInputArbitrator::LockCamera();
}
void UnlockCamera() {
    GameInputArbitrator::UnlockCamera();
}
void LockCameraPan() {
    GameInputArbitrator::LockCameraPan();
}
void UnlockCameraPan() {
    GameInputArbitrator::UnlockCameraPan();
}

// The component stays on the camera and serves later shakes too. Its class is written with game::
// because this function's own name hides it.
void CameraShake(float intensity, float decay) {
    if (engine::Camera* camera = engine::Camera::Main())
        camera->Object().GetOrAddComponent<game::CameraShake>()->Shake(intensity, decay);
}

}  // namespace game::Util
