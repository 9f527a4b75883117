#pragma once

namespace game {

// Something scripted that unfolds over many fixed steps.
class ISequence {
  public:
    virtual ~ISequence() = default;
    virtual void Start() {}
    virtual void Update() = 0;  // once a step
    virtual void Stop() {}      // at its end, or when the game restarts in the middle
};

}  // namespace game
