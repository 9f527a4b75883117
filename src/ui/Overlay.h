#pragma once

#include "engine/Component.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// What stands over an entity: its progress bar and its icon bubble.
class Overlay final : public engine::Component {
  public:
    PENDING("progress bars and icon bubbles over entities");
    void InitOnceOnCreateNew(EntityController&) {}
    void Reset() {}
    void OnRemovedFromSimulation() {}
    bool IsShown() const { return false; }
    void HideForMovement() {}
    void ShowForMovement() {}
    bool ProgressBarHasWorkers() const { return false; }
    void ToggleWorkers(bool) {}
};

}  // namespace game
