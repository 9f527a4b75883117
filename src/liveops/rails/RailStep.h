#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/Math.h"
#include "liveops/rails/RailConfig.h"

namespace engine {
class SceneObject;
}

namespace game {

// A step of the running guided sequence: what it has counted, and the control or entity that it points at.
class RailStep {
  public:
    explicit RailStep(std::shared_ptr<const RailStepConfig> definition) : config(std::move(definition)) {}

    std::shared_ptr<const RailStepConfig> config;
    int32_t CurrentAmount = 0, DesiredAmount = 0;
    bool DelayedArrowSeen = false;

    static TagEnum ActionTag();  // "action": the step counts clicks on its target
    bool HasTags(TagEnum tag) const { return config->HasTag(tag); }
    std::string_view GetAttribValue(std::string_view name) const { return config->GetAttribValue(name); }
    int32_t GetAttribInt(std::string_view name) const { return config->GetAttribInt(name); }
    TagEnum GetAttribTag(std::string_view name) const;  // NULL_TAG when absent

    // The control that the step's attributes name, shown or not; null when there is none.
    engine::SceneObject* TryGetUITarget() const;
    std::string GetTargetName() const;  // that control's, else the attribute OBJECT_NAME
    TagEnum GetTargetTag() const;       // the kind that the control or OBJECT_NAME is named after
    // Whether the touched object is the step's target. Many controls share a name, so names are compared only if
    // TryGetUITarget finds no control.
    bool IsTarget(const engine::SceneObject& touched) const;
};

}  // namespace game
