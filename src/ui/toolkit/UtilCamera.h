#pragma once

#include <functional>

#include "engine/Math.h"

namespace engine {
class Camera;
}

// Moves of the city's camera that code asks for. What fingers do is CameraHelper's.
namespace game {

class EntityController;

namespace Util {

using CameraAction = std::function<void()>;

void DoEnterWorldZoomIn(CameraAction onComplete = {});
void DoLeaveWorldZoomOut(CameraAction onComplete = {});
// Zooms, glides to him, and opens his window if that is due. Nothing happens in a city without him.
void VisitTravelingMerchant(CameraAction onWindowClosed);
// Whether a login leads to him: the player has not seen his current offer yet, and no promotion shows.
bool IsTravelingMerchantDue();

void CenterCameraOnPosition(engine::Camera& camera, engine::Vector3 position, CameraAction onComplete = {});
void CenterCameraOnIsoPosition(engine::Vector3 isoPosition, CameraAction onComplete = {});
// Glides to the entity, then does something with it unless it is gone by then.
void VisitEntity(EntityController& entity, std::function<void(EntityController&)> onArrival);
// Touches of the world wait meanwhile. It ends early when the entity is gone.
void CameraFollowEntity(EntityController& entity, float time, CameraAction onComplete = {});
void LookAt(const EntityController& entity);  // at once
void LookAtAndZoom(const EntityController& entity, float size);
engine::Vector3 GetCameraIsoPosition();  // the ground in the middle of the view

void LockCamera();  // against swipes
void UnlockCamera();
void LockCameraPan();
void UnlockCameraPan();
void CameraShake(float intensity, float decay);

}  // namespace Util
}  // namespace game
