#pragma once

#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/Ref.h"
#include "engine/Task.h"

namespace engine {

class SceneObject;
class CloneMap;

// Adds behaviour to a scene object. Override the callbacks you need (publicly); the others cost nothing.
//
// An object that is inactive, itself or through a parent, gets no callbacks and its tasks end, but every direct call
// works. Order in a component's life: constructor, Awake (when its object is first active), OnEnable, Start (before its
// first step or frame), the steps and frames, OnDisable, OnDestroy.
class Component : public Referable {
  public:
    Component() = default;
    Component(const Component& other);  // a copy belongs to no object yet
    Component& operator=(const Component&) = delete;
    ~Component() override;

    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void FixedUpdate() {}              // Clock::DeltaTime() is the step's length
    virtual void Update(float seconds) {}      // scaled frame time
    virtual void LateUpdate(float seconds) {}  // after tweens and animation clips
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnApplicationPause(bool paused) {}
    virtual void OnApplicationFocus(bool focused) {}
    virtual void OnApplicationQuit() {}
    virtual void OnLowMemory() {}
    // Runs on the components of a copied object. Redirect references into the template to the copy here.
    virtual void OnCloned(const CloneMap& map) {}

    SceneObject& Object() const { return *m_object; }
    bool HasObject() const { return m_object != nullptr; }
    const std::string& Name() const;  // of its object
    std::string Place() const;        // kind and object, for messages

    template <class T>
    T* GetComponent() const;

    bool IsEnabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const { return m_live; }

    // The task's first stretch runs inside this call. It ends with its component, or when its object becomes inactive.
    // On an inactive object it is refused with an error.
    TaskHandle StartTask(Task task);
    void StopAllTasks();
    // Calls back once after so many game seconds, as a task of this component.
    TaskHandle After(double seconds, std::function<void()> action);

  private:
    friend class SceneObject;
    friend class Scene;
    friend struct ComponentAccess;

    void RefreshLive();

    SceneObject* m_object = nullptr;
    const struct ComponentType* m_type = nullptr;
    std::vector<TaskRun*> m_tasks;
    bool m_enabled = true;
    bool m_awake = false;
    bool m_live = false;
    bool m_started = false;
};

// Type information for each kind of component: which of the frequent callbacks it has, and how it is copied.
struct ComponentType {
    enum Has : uint16_t { FIXED = 1, UPDATE = 2, LATE = 4 };
    uint16_t has;
    std::unique_ptr<Component> (*copy)(const Component&);  // none: can't be copied
};

namespace detail {

template <class T>
constexpr uint16_t CallbacksOf() {
    // The type of &T::Update names Component as its class unless T overrides it.
    uint16_t has = 0;
    if (!std::is_same_v<decltype(&T::FixedUpdate), void (Component::*)()>) has |= ComponentType::FIXED;
    if (!std::is_same_v<decltype(&T::Update), void (Component::*)(float)>) has |= ComponentType::UPDATE;
    if (!std::is_same_v<decltype(&T::LateUpdate), void (Component::*)(float)>) has |= ComponentType::LATE;
    return has;
}

template <class T>
std::unique_ptr<Component> CopyComponent(const Component& original) {
    return std::make_unique<T>(static_cast<const T&>(original));
}

template <class T>
constexpr auto CopierOf() -> std::unique_ptr<Component> (*)(const Component&) {
    if constexpr (std::is_copy_constructible_v<T>) return &CopyComponent<T>;
    return nullptr;
}

template <class T>
inline const ComponentType TYPE_OF{CallbacksOf<T>(), CopierOf<T>()};

}  // namespace detail

}  // namespace engine
