#pragma once

#include "engine/ui/Bound.h"

namespace game {

// The small sign that the game is still saving. It fades in and turns.
class LoadingSnakeController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> icon{this, "icon"};

    void OnEnable() override;
};

}  // namespace game
