/*
 * Puts a bouncing arrow above an entity and switches arrows on and off. BounceArrowOnObject builds
 * two nested objects: a holder that follows the entity's figure, and the arrow as its child, which
 * the bounce moves. Keeping the two movements on separate objects stops them from overwriting each
 * other's position.
 */
#include "ui/overlays/UtilArrows.h"

#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/sprites/UtilSprites.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game::Util {
namespace {

// Keeps an arrow above an animal or a caravan that walks on.
class ArrowHolder : public engine::Component {
  public:
    engine::Ref<engine::SceneObject> figure;
    void LateUpdate(float) override {
        // Passes on only x and y, without the figure's depth.
        if (figure) Object().SetLocalPosition(figure->LocalPosition().XY());
    }
};

}  // namespace

void FadeInArrow(engine::SceneObject* arrow) {
    SetActive(arrow, true);
}

void FadeOutArrow(engine::SceneObject* arrow) {
    SetActive(arrow, false);
}

void FtueArrowBounce(engine::SceneObject& object) {
    constexpr float BOUNCE_SECONDS = 0.5f, BOUNCE_HEIGHT = 30;
    // The present position is one end of the bounce, so the object must be in place before the
    // call. An arrow at y 200 swings between 200 and 170.
    const engine::Vector3 place = object.LocalPosition();
    engine::Tween::Move(&object, place - engine::Vector3{0, BOUNCE_HEIGHT, 0}, BOUNCE_SECONDS)
        .With(engine::Ease::QuadOut)
        .Loop(-1, true);
}

// The arrow is a child of the entity, and moves with it.
engine::SceneObject* BounceArrowOnObject(EntityController& entity) {
    constexpr engine::Vector3 ABOVE{0, 200, -300};  // in front of the buildings
    constexpr float FADE_SECONDS = 1;
    engine::SceneObject* arrow = EntityFactory::createSpriteByConfig("ftue_arrow");
    // Without the sprite no holder is made, so the entity gets no empty child.
    if (!arrow) return nullptr;
    engine::SceneObject* holder = engine::SceneObject::Create("arrow", &entity.Object());
    if (entity.isobody) holder->SetLocalPosition(IsoTransform::iso2Screen(entity.isobody->position()).XY());
    if (entity.display) holder->AddComponent<ArrowHolder>()->figure = entity.display->display;
    arrow->SetParent(holder, false);
    arrow->SetLocalPosition(ABOVE);
    arrow->SetLocalEulerAngles({0, 0, 180});
    arrow->SetActive(true);
    FadeIn(*arrow, FADE_SECONDS, {});
    FtueArrowBounce(*arrow);
    return holder;
}

}  // namespace game::Util
