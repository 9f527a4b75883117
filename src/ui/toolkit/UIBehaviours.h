#pragma once

#include <functional>
#include <vector>

#include "engine/Callback.h"
#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {
class ParticleEmitter;
class Widget;
}  // namespace engine

namespace game {

// Small behaviours for the objects of windows.

// Tells when the animation of its object has reached its end: the clip says so with the event "OnAnimationComplete".
class UIAnimationController : public engine::Component {
  public:
    void Init(std::function<void()> onComplete);
    void OnAnimationComplete() const;

  private:
    std::function<void()> mOnComplete;
};

// Does something whenever its object is shown or hidden.
class UIOnToggledAction : public engine::Component {
  public:
    engine::Event<> _onEnable, _onDisable;

    void OnEnable() override { _onEnable(); }
    void OnDisable() override { _onDisable(); }
};

// Starts one effect in step with another that may be playing already.
class UIParticleSynchronizer : public engine::Component {
  public:
    engine::Ref<engine::ParticleEmitter> Source, Target;
    bool Reset = false;  // restarts both instead of continuing

    void Play();
    void OnCloned(const engine::CloneMap& map) override;
};

// Colours of several widgets that are set together.
class UISetWidgetColor : public engine::Component {
  public:
    struct WidgetColorPair {
        engine::Ref<engine::Widget> _widget;
        engine::Color _color;
    };
    std::vector<WidgetColorPair> _widgetColors;

    void ApplyColors() const;
    void ReadColorsFromSource();
    void OnCloned(const engine::CloneMap& map) override;
};

}  // namespace game
