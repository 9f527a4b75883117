#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/ui/TemplateSettings.h"

namespace engine {
class SceneObject;
class Widget;
}  // namespace engine

namespace game {

// Keeps its widget inside the part of the screen that no notch or round corner covers.
class UISafeArea : public engine::Component, public engine::TemplateSettings {
  public:
    bool IgnoreYAxis = false;  // only left and right keep their distance

    void SetSafeArea();
    void ReadSettings(const engine::TemplateAttributes& attributes) override;
    void Awake() override { SetSafeArea(); }
    void FixedUpdate() override { SetSafeArea(); }

  private:
    engine::Rect mLastSafeArea;
};

// On screens with a notch or round corners, it switches parts of a window on, or itself off.
class SafeAreaEnabler : public engine::Component, public engine::TemplateSettings {
  public:
    std::vector<engine::Ref<engine::SceneObject>> ToEnable;

    void ReadSettings(const engine::TemplateAttributes& attributes) override;
    void OnCloned(const engine::CloneMap& map) override;
    void OnEnable() override;
};
class SafeAreaDisabler : public engine::Component {
  public:
    void OnEnable() override;
};

// Puts its object at a fixed place whenever it is shown.
class RVGPositioner : public engine::Component, public engine::TemplateSettings {
  public:
    engine::Vector2 _position;
    engine::Ref<engine::SceneObject> _transform;
    engine::Ref<engine::Widget> _rect;  // used instead of _transform if set; the place is its lower left corner

    void ReadSettings(const engine::TemplateAttributes& attributes) override;
    void OnCloned(const engine::CloneMap& map) override;
    void OnEnable() override;
};

}  // namespace game
