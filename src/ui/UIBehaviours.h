#pragma once

#include <functional>
#include <vector>

#include "engine/Component.h"

namespace engine {
class ParticleEmitter;
}

namespace game {

// Small behaviours for the objects of windows.

// Tells when a window's animation has reached its end; the clip's event calls it.
class UIAnimationController : public engine::Component {
  public:
    void Init(std::function<void()> onComplete) { mOnComplete = std::move(onComplete); }
    void OnAnimationComplete() const;

  private:
    std::function<void()> mOnComplete;
};

// Does something whenever its object is shown or hidden.
class UIOnToggledAction : public engine::Component {
  public:
    std::vector<std::function<void()>> _onEnable, _onDisable;

    void OnEnable() override;
    void OnDisable() override;
};

// Starts one effect in step with another that may be playing already.
class UIParticleSynchronizer : public engine::Component {
  public:
    engine::Ref<engine::ParticleEmitter> Source, Target;
    bool Reset = false;  // both begin anew instead of going on

    void Play();
    void OnCloned(const engine::CloneMap& map) override;
};

}  // namespace game
