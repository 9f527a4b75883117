#pragma once

#include <functional>

#include "core/flow/SharedEvent.h"
#include "engine/Component.h"

namespace game {

using ElapsedTimeDelegate = engine::Callback<double>;  // elapsed seconds

// Events once per fixed step for code that is no scene component itself.
struct UpdateDelegate {
    static void Start();  // once; it then lives as long as the process
    static void OnUpdate(double elapsed) {}
    static void OnStepUpdate(double elapsed);

    static SharedEvent<double> Updated;      // also once per step, before StepUpdated
    static SharedEvent<double> StepUpdated;  // each with the step's length
    static engine::Ref<engine::SceneObject> updater;
};

class UpdateDelegateComponent : public engine::Component {
  public:
    void Update(float seconds) override;
    void FixedUpdate() override;

    std::function<void(double)> Updated;
    std::function<void(double)> StepUpdated;
};

}  // namespace game
