#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {

class Camera;

// Keeps its object on the canvas where another one shows in the world.
class FollowTarget : public Component {
  public:
    Ref<SceneObject> target;
    Ref<Camera> camera;  // none: the main one
    Vector3 worldOffset;
    Vector2 offset;  // on the canvas

    void Follow();  // at once
    void OnEnable() override { Follow(); }
    void LateUpdate(float seconds) override { Follow(); }
};

}  // namespace engine
