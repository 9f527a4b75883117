/*
 * Gives an object a copy of a template, either its own, made once in Awake, or one borrowed from
 * the shared pool in OnEnable. OnDisable only schedules the return, and OnEnable cancels it, so
 * hiding and showing within a frame keeps the same copy.
 */
#include "ui/toolkit/PooledTemplateInstance.h"

#include "app/lifecycle/ScalabilityMgr.h"
#include "core/ApplicationHooks.h"
#include "engine/ui/Templates.h"
#include "ui/toolkit/GameObjectPool.h"

namespace game {
namespace {

const engine::TemplateComponent<PooledTemplateInstance> s_pooledTemplate("PooledTemplateInstance");

// The pool is found by the template's name and no parent, so all users of a template share it.
// Taking and putting back must use the same name.
ScenePool& PoolOfTemplate(const std::string& name) {
    return GameObjectPool::GetPool(GameObjectPool::Category::UI_FX, ScenePool::UIPrefabTemplate(name));
}

// The object may be shown again within the frame, or be gone at its end, and the copy with it.
engine::Task PutBackAtEndOfFrame(engine::Ref<engine::SceneObject> instance, std::string templateName) {
    co_await engine::EndOfFrame();
    if (instance) PoolOfTemplate(templateName).PutOneBack(instance.Get());
}

}  // namespace

// The borrowed copy and the pending task aren't copied, because they belong to the other
// component.
PooledTemplateInstance::PooledTemplateInstance(const PooledTemplateInstance& other)
    : Component(other),
      UIBundleName(other.UIBundleName),
      InheritParentTransform(other.InheritParentTransform),
      DisableOnSDDevices(other.DisableOnSDDevices),
      PoolOnDisable(other.PoolOnDisable),
      SetupAction(other.SetupAction) {}

void PooledTemplateInstance::Take(engine::SceneObject* instance) {
    m_pooledInstance = instance;
    if (!instance) return;
    // A copy from the pool arrives inactive, so it is set up before it is shown.
    if (SetupAction) SetupAction(*instance);
    instance->SetActive(true);
}

void PooledTemplateInstance::Awake() {
    if (DisableOnSDDevices && ScalabilityMgr::IsLowEndDevice()) {
        // Without this, OnEnable would still fetch a copy if the component were enabled later.
        PoolOnDisable = false;
        SetEnabled(false);
    } else if (!PoolOnDisable) {
        engine::SceneObject* instance =
            engine::Templates::Instantiate(UIBundleName, InheritParentTransform ? &Object() : nullptr);
        if (instance && !InheritParentTransform) instance->SetParent(&Object());
        Take(instance);
    }
}

// A copy that went back may be with somebody else by now.
engine::SceneObject* PooledTemplateInstance::GetExistingInstance() const {
    return m_pooledInstance && m_pooledInstance->Parent() == &Object() ? m_pooledInstance.Get() : nullptr;
}

void PooledTemplateInstance::OnEnable() {
    StopPendingPutBack();
    if (PoolOnDisable && !GetExistingInstance()) Take(PoolOfTemplate(UIBundleName).GetOne(Object()));
}

void PooledTemplateInstance::OnDisable() {
    engine::Component* application = Application().GetInstance();
    if (!PoolOnDisable || !GetExistingInstance() || !application || Object().IsDying()) return;
    // The application runs the task, because this object is being hidden or disabled. The task
    // gets its own Ref and name and needs nothing from this component.
    m_putBackTask = application->StartTask(PutBackAtEndOfFrame(m_pooledInstance, UIBundleName));
}

}  // namespace game
