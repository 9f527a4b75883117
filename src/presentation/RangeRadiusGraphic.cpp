/*
 * Makes a coloured circle and hands it to the entity's overlay. The overlay is asked for first, so
 * that no sprite is made without a place to go; null also results when the sprite can't be made.
 */
#include "presentation/RangeRadiusGraphic.h"

#include "engine/SceneObject.h"
#include "presentation/EntityFactory.h"
#include "presentation/UtilSprites.h"
#include "ui/Overlay.h"
#include "world/EntityController.h"

namespace game::Util {

engine::SceneObject* CreateRangeRadiusGraphic(EntityController& entity, engine::Color color) {
    Overlay* overlay = entity.GetOverlayComponent();
    engine::SceneObject* circle = overlay ? EntityFactory::createSpriteByConfig("range_radius") : nullptr;
    if (!circle) return nullptr;
    ChangeColor(circle, color);
    overlay->addOverlay(circle);
    return circle;
}

}  // namespace game::Util
