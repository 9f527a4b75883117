/*
 * Changes the look of objects over time and takes the changes back. Both blinkers compute their
 * value from the clock by the same wave in each Update, so they store no progress and blinkers
 * with equal settings run in step. Blinker2 passes it down the tree as brightness, AlphaBlinker
 * gives it to one sprite as alpha, and ColorTint sets a colour once. StripEffects removes these
 * components from an object that is to be used again.
 */
#include "presentation/effects/Blinkers.h"

#include <cmath>

#include "core/UtilScene.h"
#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Sprite.h"
#include "presentation/display/RenderComponents.h"
#include "presentation/sprites/UtilSprites.h"

namespace game {
namespace {

// It runs in every frame and leaves the tree as it is, so it walks without copying lists of children.
void BrightenAll(engine::SceneObject& object, float amount) {
    Util::ChangeBrightness(&object, amount);
    for (engine::SceneObject* child : object.Children()) BrightenAll(*child, amount);
}

}  // namespace

float Blinker2::Wave(double time, float speed, float min, float max) {
    const double part = std::fmod(time * RESOLUTION * speed, static_cast<double>(RESOLUTION));
    const auto up = static_cast<float>(2 * part / RESOLUTION);
    return min + (max - min) * (up <= 1 ? up : 2 - up);
}

float Blinker2::GetBrightnessAmount() const {
    return Wave(engine::Clock::Time(), m_speed, m_minRange, m_maxRange);
}

void Blinker2::Update(float) {
    BrightenAll(Object(), GetBrightnessAmount());
}

void Blinker2::ClearBrightness() {
    const auto clear = [](engine::SceneObject& object) { Util::ChangeBrightness(&object, 1); };
    if (canResetTranformBrightness) clear(Object());
    Util::ApplyToChildrenRecursive(Object(), clear);
}

// The sprite is looked up at each use and not kept, so a sprite that was exchanged meanwhile is
// found.
engine::SceneObject* AlphaBlinker::SpriteObject() const {
    const auto* sprite = Object().GetComponentInChildren<engine::Sprite>(true);
    return sprite ? &sprite->Object() : nullptr;
}

void AlphaBlinker::Update(float) {
    Util::ChangeAlpha(SpriteObject(), Blinker2::Wave(engine::Clock::Time(), m_speed, m_minRange, m_maxRange));
}

void AlphaBlinker::OnDestroy() {
    // The alpha from before the blinking isn't remembered; the sprite ends up opaque.
    Util::ChangeAlpha(SpriteObject(), 1);
}

void ColorTint::SetTint(engine::Color color) {
    for (engine::SceneObject* child : Object().Children()) {
        if (auto* look = child->GetComponent<SpriteLook>()) {
            // Only the colour is taken over. The alpha of the look stays, so a faded sprite
            // remains faded, and the alpha of the argument has no effect.
            look->tint = color.WithAlpha(look->tint.a);
            look->Apply();
        }
    }
}

namespace {

template <class T>
void Strip(engine::SceneObject& object) {
    if (T* effect = object.GetComponent<T>()) object.DestroyComponent(effect);
}

}  // namespace

void StripEffects(engine::SceneObject& object) {
    Strip<Blinker2>(object);
    Strip<AlphaBlinker>(object);
    Strip<ColorTint>(object);
    Strip<Asset>(object);
    // The Asset took its count of hides with it, so no later Show could bring the picture back.
    if (auto* drawable = object.GetComponent<engine::Drawable>()) drawable->SetVisible(true);
}

}  // namespace game
