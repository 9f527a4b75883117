/*
 * Puts picture marks on battlefield objects and takes them away again. An entity's mark is made in
 * Awake through Attach, which keeps the sprite in m_sprite; the timed ones then schedule Remove,
 * and OnDestroy hands the sprite back. The movement arrow has no entity: ShowAt creates its
 * sprite, Init places and starts it, and Update dismisses it once the clip stops.
 */
#include "battle/combat/UnitMarkers.h"

#include <random>

#include "app/MainTypes.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "engine/graphics/Sprite.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

constexpr float MARKER_DEPTH = 300, MARKER_SECONDS = 1;

}  // namespace

engine::SceneObject* EntityMarker::Attach(const char* imageId, engine::Vector3 place, float scale) {
    m_sprite = EntityFactory::createSpriteByConfig(imageId);
    if (!m_sprite) return nullptr;
    m_sprite->SetParent(&Object(), false);
    m_sprite->SetLocalPosition(place);
    m_sprite->SetLocalScale({scale, scale, 1});
    m_sprite->SetActive(true);
    return m_sprite.Get();
}

engine::Vector3 EntityMarker::FootprintExtents() const {
    const auto* entity = GetComponent<EntityController>();
    return entity ? entity->GetBounds().extents : engine::Vector3{0.5f, 0.5f};
}

void EntityMarker::Remove() {
    // Destroys just this component, not the entity's object; OnDestroy then deals with the sprite.
    Object().DestroyComponent(this);
}

void EntityMarker::OnDestroy() {
    if (const auto sprite = std::exchange(m_sprite, nullptr); sprite && !Object().IsDying())
        EntityFactory::DismissSprite(*sprite);
}

void SelectedUnitCircle::Awake() {
    Attach("unitSelection", {0, 0, Z_SHADOW_LAYER}, 2 * FootprintExtents().x);
}

void Target::Awake() {
    constexpr float FADE_SECONDS = 0.25f;
    if (engine::SceneObject* circle = Attach("moveToImage", {0, 0, MARKER_DEPTH}, 0.5f * FootprintExtents().x))
        engine::Tween::Fade(circle, 0, FADE_SECONDS).Delay(MARKER_SECONDS);
    // The fade begins at 1 second and ends at 1.25, so the marker goes only after it. This timer
    // also ends a marker whose sprite could not be made.
    After(MARKER_SECONDS + FADE_SECONDS, [this] { Remove(); });
}

void DamageAnimation::Awake() {
    constexpr float SPREAD_PER_CELL = 25;
    static std::minstd_rand s_random;  // purely visual, so not drawn from the battle's stream
    std::uniform_real_distribution<float> share(-0.7f, 0.7f);
    // An x extent of 0.5 gives a spread of 25, so the puff lands up to 17.5 from the middle on
    // each axis.
    const float spread = SPREAD_PER_CELL * 2 * FootprintExtents().x;
    Attach("damage", {share(s_random) * spread, share(s_random) * spread, MARKER_DEPTH}, 1);
    After(MARKER_SECONDS, [this] { Remove(); });
}

void MovementArrow::Init(engine::Vector2 pixel) {
    if (const engine::Camera* camera = engine::Camera::Main())
        Object().SetPosition({camera->ScreenToWorld(pixel).XY(), MARKER_DEPTH});
    if (auto* animation = GetComponent<engine::AnimatedSprite>()) {
        // The clip must be running before the first Update, which takes a stopped clip as
        // finished.
        animation->SetClipTime(0);
        animation->Play();
    }
}

void MovementArrow::Update(float) {
    const auto* animation = GetComponent<engine::AnimatedSprite>();
    if (!animation || !animation->IsPlaying()) EntityFactory::DismissSprite(Object());
}

void MovementArrowAnimation::ShowAt(engine::Vector2 pixel) {
    engine::SceneObject* arrow = EntityFactory::createSpriteByConfig("move_to");
    if (!arrow) return;
    arrow->SetActive(true);
    // A reused sprite may still carry its MovementArrow, so placing and restarting happen in Init
    // and not in Awake.
    arrow->GetOrAddComponent<MovementArrow>()->Init(pixel);
}

}  // namespace game
