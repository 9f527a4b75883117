/*
 * Shows an entity's reach by hanging a configured circle sprite in its overlay, and takes it off
 * again through the same overlay.
 */
#include "presentation/effects/RangeRadiusGraphic.h"

#include "engine/SceneObject.h"
#include "presentation/display/EntityFactory.h"
#include "ui/overlays/Overlay.h"
#include "world/entity/EntityController.h"

namespace game::Util {

engine::SceneObject* AttachRangeRadiusToGameObject(EntityController& entity) {
    Overlay* overlay = entity.GetOverlayComponent();
    // Needs the overlay first, so no circle is created that nothing would hold.
    engine::SceneObject* circle = overlay ? EntityFactory::createSpriteByConfig("range_radius") : nullptr;
    if (circle) overlay->addOverlay(circle);
    return circle;
}

void RemoveRangeRadiusFromGameObject(EntityController& entity, engine::SceneObject* graphic) {
    if (Overlay* overlay = entity.GetOverlayComponent()) overlay->removeOverlay(graphic);
}

}  // namespace game::Util
