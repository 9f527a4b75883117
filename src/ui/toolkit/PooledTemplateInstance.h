#pragma once

#include <functional>
#include <string>

#include "engine/Component.h"
#include "engine/SceneObject.h"

namespace game {

// Shows a copy of a template below its object. While the object is hidden, the copy serves others.
class PooledTemplateInstance final : public engine::Component {
  public:
    std::string UIBundleName;                               // the template
    bool InheritParentTransform = true;                     // false: it stays where the template stands in the world
    bool DisableOnSDDevices = false;                        // weak devices do without it
    bool PoolOnDisable = true;                              // false: the copy is this object's own
    std::function<void(engine::SceneObject&)> SetupAction;  // for each copy that comes

    PooledTemplateInstance() = default;
    PooledTemplateInstance(const PooledTemplateInstance& other);

    engine::SceneObject* GetExistingInstance() const;    // null while there is none
    void StopPendingPutBack() { m_putBackTask.Stop(); }  // the copy stays, hidden with its object

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

  private:
    void Take(engine::SceneObject* instance);

    engine::Ref<engine::SceneObject> m_pooledInstance;
    engine::TaskHandle m_putBackTask;
};

}  // namespace game
