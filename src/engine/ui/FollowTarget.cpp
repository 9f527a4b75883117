/*
 * Puts its object at the canvas point where the target shows, keeping its depth; without target or
 * camera it stays put.
 */
#include "engine/ui/FollowTarget.h"

#include "engine/Camera.h"
#include "engine/ui/Canvas.h"

namespace engine {

void FollowTarget::Follow() {
    const Camera* view = camera ? camera.Get() : Camera::Main();
    if (!target || !view) return;
    const Vector2 point = Canvas::PixelToPoint(view->WorldToScreen(target->Position() + worldOffset)) + offset;
    Object().SetPosition({point, Object().Position().z});
}

}  // namespace engine
