#pragma once

#include "engine/Ref.h"
#include "engine/Tween.h"
#include "presentation/display/SceneObjectGroup.h"

namespace game {

// Lets a group swell for a moment: "yes, you tapped me". A new blip ends the one before.
class BlipScaler : public engine::Referable {
  public:
    ~BlipScaler() override;
    void Start(SceneObjectGroup group);

  private:
    engine::Tween m_sequence;
    SceneObjectGroup m_target;
};

}  // namespace game
