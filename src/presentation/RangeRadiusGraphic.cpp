#include "presentation/RangeRadiusGraphic.h"

#include "engine/Sprite.h"
#include "presentation/EntityFactory.h"
#include "ui/Overlay.h"
#include "world/EntityController.h"

namespace game::Util {

engine::SceneObject* AttachRangeRadiusToGameObject(EntityController& entity) {
    Overlay* overlay = entity.GetOverlayComponent();
    engine::SceneObject* graphic = overlay ? EntityFactory::createSpriteByConfig("range_radius") : nullptr;
    if (graphic) overlay->addOverlay(graphic);
    return graphic;
}

void RemoveRangeRadiusFromGameObject(const EntityController&, engine::SceneObject* graphic) {
    Overlay::removeOverlay(graphic);
}

engine::SceneObject* CreateRangeRadiusGraphic(EntityController& entity, engine::Color color) {
    engine::SceneObject* graphic = AttachRangeRadiusToGameObject(entity);
    auto* sprite = graphic ? graphic->GetComponent<engine::Sprite>() : nullptr;
    if (sprite) sprite->SetColor(color);
    return graphic;
}

}  // namespace game::Util
