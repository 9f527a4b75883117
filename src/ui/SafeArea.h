#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {
class SceneObject;
class Widget;
}  // namespace engine

namespace game {

// Keeps its widget inside the part of the screen that no notch or round corner covers.
class UISafeArea : public engine::Component {
  public:
    bool IgnoreYAxis = false;  // only left and right keep their distance

    void SetSafeArea();
    void Awake() override { SetSafeArea(); }
    void FixedUpdate() override { SetSafeArea(); }

  private:
    engine::Rect mLastSafeArea;
};

// On screens with such a cut, these switch parts of a window on, or themselves off.
class SafeAreaEnabler : public engine::Component {
  public:
    std::vector<engine::Ref<engine::SceneObject>> ToEnable;
    void OnEnable() override;
};
class SafeAreaDisabler : public engine::Component {
  public:
    void OnEnable() override;
};

// Puts its object at a fixed place whenever it is shown.
class RVGPositioner : public engine::Component {
  public:
    engine::Vector2 _position;
    engine::Ref<engine::SceneObject> _transform;
    engine::Ref<engine::Widget> _rect;  // goes before the object; the place is its lower left corner
    void OnEnable() override;
};

}  // namespace game
