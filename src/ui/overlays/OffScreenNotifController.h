#pragma once

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"
#include "engine/ui/Bound.h"
#include "ui/speedups/JobIcon.h"

namespace game {

class EntityController;
class IsoBody;

// The marker of one building that is out of view: its picture, and an arrow that turns towards it.
class OffScreenNotifController final : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> container{this, "container"}, arrowDirection{this, "arrowDirection"};
    engine::Bound<JobIcon> icon{this, "icon"};

    void Init(EntityController& target, engine::SceneObject& parent);
    void PrepareToDeregister();
    void OnEnable() override;

    void SetVisibility(bool visible);
    void RotateToDegree(float degrees);  // 0 points down, 90 to the right
    engine::Vector3 TargetWorldPosition() const;

    bool CanBeUpdated = false;
    TagEnum TargetEntityId{};
    engine::Ref<EntityController> Target;
};

}  // namespace game
