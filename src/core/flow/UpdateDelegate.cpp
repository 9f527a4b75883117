/*
 * Turns the engine's calls to one component into static events. Start makes the scene object that
 * carries it; a fixed step raises both events, while Update ends in an OnUpdate that does nothing.
 */
#include "core/flow/UpdateDelegate.h"

#include "engine/Clock.h"
#include "engine/SceneObject.h"

namespace game {

SharedEvent<double> UpdateDelegate::Updated;
SharedEvent<double> UpdateDelegate::StepUpdated;
engine::Ref<engine::SceneObject> UpdateDelegate::updater;

void UpdateDelegate::Start() {
    // A second component would raise each event twice per step.
    if (updater) return;
    updater = engine::SceneObject::Create("UpdateDelegate");
    auto* component = updater->AddComponent<UpdateDelegateComponent>();
    component->Updated = &UpdateDelegate::OnUpdate;
    component->StepUpdated = &UpdateDelegate::OnStepUpdate;
}

void UpdateDelegate::OnStepUpdate(double elapsed) {
    Updated(elapsed);
    StepUpdated(elapsed);
}

void UpdateDelegateComponent::Update(float seconds) {
    if (Updated) Updated(seconds);
}
void UpdateDelegateComponent::FixedUpdate() {
    if (StepUpdated) StepUpdated(engine::Clock::FixedStep());
}

}  // namespace game
