/*
 * Small components that report an animation's end, start particle effects in step, and set or read
 * the colours of several widgets. Those that refer to other objects map them in OnCloned, so that
 * a copy of the window drives its own widgets and emitters.
 */
#include "ui/toolkit/UIBehaviours.h"

#include "engine/Animation.h"
#include "engine/graphics/Particles.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widget.h"

namespace game {
namespace {

const engine::TemplateComponent<UIAnimationController> s_animationController("UIAnimationController");
const engine::TemplateComponent<UIOnToggledAction> s_toggledAction("UIOnToggledAction");

// Clearing comes first, so that Simulate carries the effect on from an empty state up to the given
// time.
void BringParticlesTo(engine::ParticleEmitter& emitter, float time, bool fromTheStart) {
    if (fromTheStart) emitter.Clear();
    emitter.Play();
    emitter.Simulate(time);
}

}  // namespace

void UIAnimationController::Init(std::function<void()> onComplete) {
    mOnComplete = std::move(onComplete);
    // The callback holds a Ref and tests it, as the marker may arrive when this component is gone.
    Object().GetOrAddComponent<engine::Animation>()->SetOnMarker([self = engine::Ref(this)](const std::string& event) {
        if (self && event == "OnAnimationComplete") self->OnAnimationComplete();
    });
}

// The action may set the next one.
void UIAnimationController::OnAnimationComplete() const {
    // The local copy keeps the running function alive if it calls Init, which replaces
    // mOnComplete.
    if (const auto action = mOnComplete) action();
}

void UIParticleSynchronizer::Play() {
    if (!Source || !Target) return;
    if (!Source->IsPlaying()) {
        if (!Target->IsPlaying()) Target->Play();
        return;
    }
    // Read before either emitter changes, because with Reset the source is cleared as well and
    // both must reach the same time.
    const float time = Source->PlaybackTime();
    BringParticlesTo(*Target, time, Reset);
    if (Reset) BringParticlesTo(*Source, time, true);
}

void UIParticleSynchronizer::OnCloned(const engine::CloneMap& map) {
    Source = map(Source);
    Target = map(Target);
}

void UISetWidgetColor::ApplyColors() const {
    for (const WidgetColorPair& pair : _widgetColors)
        if (pair._widget) pair._widget->SetColor(pair._color);
}

void UISetWidgetColor::ReadColorsFromSource() {
    for (WidgetColorPair& pair : _widgetColors)
        if (pair._widget) pair._color = pair._widget->GetColor();
}

void UISetWidgetColor::OnCloned(const engine::CloneMap& map) {
    for (WidgetColorPair& pair : _widgetColors) pair._widget = map(pair._widget);
}

}  // namespace game
