#pragma once

#include <functional>

#include "engine/ui/Bound.h"

namespace game {

// The stars of a result, each with its kind's picture and caption. They pop in one after the other.
class ResultVictoryStarsController : public engine::Controller {
  public:
    engine::BoundList<engine::SceneObject> m_victoryObjects{this, "victoryStar"};

    void ResetStars();
    void Show();                                 // those of the battle that has ended
    void Animate(std::function<void()> onStar);  // runs as each one pops
};

}  // namespace game
