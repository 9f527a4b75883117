/*
 * Small window behaviours: callbacks when an animation ends or an object is toggled, and two
 * particle effects kept in step.
 */
#include "ui/UIBehaviours.h"

#include "engine/Particles.h"
#include "engine/SceneObject.h"

namespace game {
namespace {

void BringParticlesTo(engine::ParticleEmitter& emitter, float time, bool fromTheStart) {
    if (fromTheStart) {
        emitter.Clear();
        emitter.SetPlaybackTime(0);
    }
    emitter.Play();
    emitter.Simulate(time);
}

}  // namespace

void UIAnimationController::OnAnimationComplete() const {
    if (mOnComplete) mOnComplete();
}

void UIOnToggledAction::OnEnable() {
    for (const auto& action : _onEnable) action();
}

void UIOnToggledAction::OnDisable() {
    for (const auto& action : _onDisable) action();
}

void UIParticleSynchronizer::Play() {
    if (!Source || !Target) return;
    if (!Source->IsPlaying()) return Target->Play();
    // Read before anything is reset, since restarting the source sets its time to 0.
    const float time = Source->PlaybackTime();
    BringParticlesTo(*Target, time, Reset);
    if (Reset) BringParticlesTo(*Source, time, true);
}

// Without this a copy would go on driving the emitters of the object it was cloned from.
void UIParticleSynchronizer::OnCloned(const engine::CloneMap& map) {
    Source = map(Source);
    Target = map(Target);
}

}  // namespace game
