/*
 * Moves and zooms the main camera for entering and leaving a world, for visits to entities and for
 * the travelling merchant. Most moves are tweens that return at once and report through a
 * callback, so what follows an arrival belongs in that callback and must check again what may have
 * changed. Places of entities are in iso coordinates and are converted to screen coordinates
 * before the camera gets them. Without a main camera the moves do nothing, and their callbacks are
 * not called.
 */
#include "ui/toolkit/UtilCamera.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/MerchantSettings.h"
#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "liveops/merchant/windows/WinMgrMerchant.h"
#include "liveops/offers/OfferSync.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/camera/CameraHelper.h"
#include "presentation/camera/CameraShake.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrQueries.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game::Util {
namespace {

constexpr float GLIDE_SECONDS = 0.5f, ZOOM_SECONDS = 0.8f;
constexpr float ZOOM_OF_CITIES = 800, ZOOM_BEFORE_ENTERING = 1000, ZOOM_STEP_ON_LEAVING = 200;

// In real time: entering a world looks the same at every speed of the game.
void ZoomCamera(engine::Camera& camera, float to, CameraAction onComplete) {
    // The name makes a later zoom replace a running one, whose callback is then dropped.
    engine::Tween::Value<float>(&camera, "zoom", camera.OrthographicSize(), to, ZOOM_SECONDS,
                                [&camera](float size) { camera.SetOrthographicSize(size); })
        .With(engine::Ease::QuadOut)
        .InRealTime()
        .OnComplete(std::move(onComplete));
}

engine::Vector3 PlaceOnScreen(const EntityController& entity) {
    return IsoTransform::iso2Screen(entity.isobody->position());
}

// Returns the zoom at which the player's city fills the view, closer for a small one.
float ZoomOfWorld() {
    // The homes are measured only in the player's own peaceful city; elsewhere the fixed zoom
    // applies.
    if (!Main::IsAtPeacefulHome()) return ZOOM_OF_CITIES;
    constexpr float SHAPE_OF_VIEW = 16.0f / 9, MARGIN = 1.3f, CLOSEST = 680;
    float reach = 0;
    for (const auto& home : TagQuery::All(TagEnum::citizen_home)) {  // other buildings may lie far out
        if (!home->isobody) continue;
        // The view is wider than high, so x is divided by its shape to compare with y. A home at x
        // 960 and y 400 reaches 540, and with the margin the zoom is 702. A reach of 300 would
        // give 390 and is raised to 680.
        const engine::Vector3 place = PlaceOnScreen(*home);
        reach = std::max({reach, std::abs(place.x) / SHAPE_OF_VIEW, std::abs(place.y)});
    }
    // A reach of zero means no home was measured, and the fixed zoom is used.
    return reach > 0 ? std::clamp(reach * MARGIN, CLOSEST, ZOOM_OF_CITIES) : ZOOM_OF_CITIES;
}

// Moves the camera smoothly towards the entity.
void KeepUpWith(const EntityController& entity) {
    constexpr float CATCHING_UP = 8;  // of the way, a second
    engine::Camera* camera = engine::Camera::Main();
    if (!camera) return;
    const engine::Vector3 place = camera->Object().Position();
    // The exponential makes the speed independent of the frame rate: one step of 1/30 second
    // covers about 23% of the way, as do two steps of 1/60 second at about 12% each.
    const float share = 1 - std::exp(-CATCHING_UP * engine::Clock::DeltaTime());
    camera->Object().SetPosition(place + (PlaceOnScreen(entity) - place) * share);
}

// Whether the player does nothing else. Checked again when the camera has reached the merchant.
bool IsPlayerIdle() {
    return Main::IsAtPeacefulHome() && !WinMgr::IsAnyWindowOpen() && !RailsMgr::IsEnabled();
}

// He may have left meanwhile.
void GlideToMerchant(CameraAction onWindowClosed) {
    const auto merchant = TagQuery::FirstOfKind(TagEnum::traveling_merchant);
    // On this return, and if the window isn't due on arrival, onWindowClosed is dropped without
    // being called.
    if (!merchant || !IsPlayerIdle()) return;
    CenterCameraOnIsoPosition(merchant->isobody->position(), [onWindowClosed = std::move(onWindowClosed)] {
        if (IsPlayerIdle() && Main::pm() && Main::pm()->ShouldShowTravelingMerchantWin())
            WinMgr::ShowTravelingMerchantWin(onWindowClosed);
    });
}

}  // namespace

bool IsTravelingMerchantDue() {
    // The player model is tested before its hash is read, as it may be null. A hash other than the
    // one last seen means an offer that is new to the player.
    return GlobalVars::TravelingMerchantPanOn && GlobalVars::TravelingMerchantIsActive && OfferSync::isTakingPart &&
           WinMgr::IsInitialLogin() && !WinMgr::IsPromoWinActive() && Main::pm() &&
           Main::pm()->LastTravelingMerchantHashSeen() != GlobalVars::TravelingMerchantHash &&
           TagQuery::FirstOfKind(TagEnum::traveling_merchant);
}

void DoEnterWorldZoomIn(CameraAction onComplete) {
    engine::Camera* camera = engine::Camera::Main();
    if (!camera) return;
    camera->SetOrthographicSize(ZOOM_BEFORE_ENTERING);
    // Must be asked before the login is recorded, because the answer depends on IsInitialLogin.
    const bool isMerchantDue = IsTravelingMerchantDue();
    WinMgr::RecordInitialLogin();  // he greets only at the first entry
    if (!isMerchantDue) return ZoomCamera(*camera, ZoomOfWorld(), std::move(onComplete));
    ZoomCamera(*camera, GlobalVars::TravelingMerchantInitZoom, [onComplete = std::move(onComplete)] {
        // The caller's action runs first, so if it opens a window, GlideToMerchant finds the
        // player busy and leaves the camera where it is.
        if (onComplete) onComplete();
        GlideToMerchant({});
    });
}

void VisitTravelingMerchant(CameraAction onWindowClosed) {
    engine::Camera* camera = engine::Camera::Main();
    // Unlike the greeting at login, this doesn't ask IsTravelingMerchantDue. The checks in
    // GlideToMerchant still apply after the zoom.
    if (!camera || !TagQuery::FirstOfKind(TagEnum::traveling_merchant)) return;
    ZoomCamera(*camera, GlobalVars::TravelingMerchantInitZoom,
               [onWindowClosed = std::move(onWindowClosed)] { GlideToMerchant(onWindowClosed); });
}

void DoLeaveWorldZoomOut(CameraAction onComplete) {
    engine::Camera* camera = engine::Camera::Main();
    // Relative to the present zoom: from 800 it goes out to 1000.
    if (camera) ZoomCamera(*camera, camera->OrthographicSize() + ZOOM_STEP_ON_LEAVING, std::move(onComplete));
}

void CenterCameraOnPosition(engine::Camera& camera, engine::Vector3 position, CameraAction onComplete) {
    // The position is in screen coordinates; use CenterCameraOnIsoPosition for a place on the
    // ground.
    engine::Tween::Move(&camera.Object(), position, GLIDE_SECONDS)
        .With(engine::Ease::QuadOut)
        .OnComplete(std::move(onComplete));
}

void CenterCameraOnIsoPosition(engine::Vector3 isoPosition, CameraAction onComplete) {
    if (engine::Camera* camera = engine::Camera::Main())
        CenterCameraOnPosition(*camera, IsoTransform::iso2Screen(isoPosition), std::move(onComplete));
}

void VisitEntity(EntityController& entity, std::function<void(EntityController&)> onArrival) {
    // The target is the entity's place at the start, so one that walks on is not followed. It must
    // have an isobody.
    CenterCameraOnIsoPosition(entity.isobody->position(),
                              [entity = engine::Ref<EntityController>(&entity), onArrival = std::move(onArrival)] {
                                  // The reference is tested because the entity may vanish during
                                  // the glide. onArrival is called without a test, so it must hold
                                  // a function.
                                  if (entity) onArrival(*entity);
                              });
}

// A tween, not a task: a pause of the application would end a task and leave touches off.
void CameraFollowEntity(EntityController& entity, float time, CameraAction onComplete) {
    engine::Camera* camera = engine::Camera::Main();
    if (!camera) return;
    // Comes after the camera check, since a return from there would leave input off with nothing
    // to turn it on again.
    GameInputArbitrator::DisableInput();
    const auto finish = [onComplete = std::move(onComplete)] {
        GameInputArbitrator::EnableInput();
        if (onComplete) onComplete();
    };
    // The step has to stop the tween that runs it, but that tween exists only once Run returns.
    // The shared holder is made first and filled afterwards.
    const auto following = std::make_shared<engine::Tween>();
    const auto step = [entity = engine::Ref<EntityController>(&entity), following, finish](float) {
        if (entity && entity->isobody) return KeepUpWith(*entity);
        following->Stop();
        // Called here by hand so that input returns and the caller hears of the end although the
        // time isn't up.
        finish();
    };
    // The tween has no name, so that a later one doesn't replace it and drop the caller's callback.
    *following = engine::Tween::Run(camera, nullptr, time, step);
    following->OnComplete(finish);
}

void LookAt(const EntityController& entity) {
    if (engine::Camera* camera = engine::Camera::Main()) camera->Object().SetPosition(PlaceOnScreen(entity));
}

void LookAtAndZoom(const EntityController& entity, float size) {
    // The move is a glide of half a second, while the size is handed to CameraHelper straight
    // away.
    CenterCameraOnIsoPosition(entity.isobody->position());
    CameraHelper::OrthographicSize(size);
}

engine::Vector3 GetCameraIsoPosition() {
    const engine::Camera* camera = engine::Camera::Main();
    // Gives the zero vector if there is no camera.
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

// The component is added at the first shake and used again later. Its class needs the namespace in
// front, because this function has the same name and hides it.
void CameraShake(float intensity, float decay) {
    if (engine::Camera* camera = engine::Camera::Main())
        camera->Object().GetOrAddComponent<game::CameraShake>()->Shake(intensity, decay);
}

}  // namespace game::Util
