#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {

// A named place in the scene with components and children. Made by Create() or as a copy of a template, owned by its
// parent or the scene, and gone by Destroy() or DestroyNow(). Hold it as Ref<SceneObject> across calls.
class SceneObject final : public Referable {
  public:
    static SceneObject* Create(std::string name, SceneObject* parent = nullptr);
    static SceneObject* CreateInactive(std::string name, SceneObject* parent = nullptr);
    static SceneObject* Find(std::string_view name);  // the first active one in the scene, depth first

    // A copy with components and subtree, active as the original's own flag says. It is complete before any callback
    // runs. The name is kept; position, rotation and scale stay as they were relative to the new parent.
    SceneObject* Clone(SceneObject* parent = nullptr) const;

    void Destroy();     // at the end of the frame; it lives and shows until then, but layout leaves it out
    void DestroyNow();  // references to it are missing when the call returns
    bool IsDying() const { return m_dying; }

    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    int Layer() const { return m_layer; }
    void SetLayer(int layer, bool withChildren = false);

    bool IsActiveSelf() const { return m_activeSelf; }
    bool IsActive() const { return m_active; }  // itself and all its parents
    // Runs the enable and disable callbacks inside the call; setting the same value runs nothing.
    void SetActive(bool active);

    // --- components
    template <class T, class... Args>
    T* AddComponent(Args&&... args) {
        auto component = std::make_unique<T>(std::forward<Args>(args)...);
        T* result = component.get();
        Attach(std::move(component), &detail::TYPE_OF<T>);
        return result;
    }
    template <class T>
    T* GetComponent() const {
        for (const auto& component : m_components) {
            if (T* found = dynamic_cast<T*>(component.get())) return found;
        }
        return nullptr;
    }
    template <class T>
    T* GetOrAddComponent() {
        T* found = GetComponent<T>();
        return found ? found : AddComponent<T>();
    }
    template <class T>
    T* GetComponentInChildren(bool includeInactive = false) const {  // itself first, then depth first
        if (!includeInactive && !m_active) return nullptr;
        if (T* found = GetComponent<T>()) return found;
        for (const SceneObject* child : m_children) {
            if (T* found = child->GetComponentInChildren<T>(includeInactive)) return found;
        }
        return nullptr;
    }
    template <class T>
    void GetComponentsInChildren(std::vector<T*>& out, bool includeInactive = false) const {
        if (!includeInactive && !m_active) return;
        for (const auto& component : m_components) {
            if (T* found = dynamic_cast<T*>(component.get())) out.push_back(found);
        }
        for (const SceneObject* child : m_children) child->GetComponentsInChildren(out, includeInactive);
    }
    template <class T>
    T* GetComponentInParent() const {  // itself first
        for (const SceneObject* object = this; object; object = object->m_parent) {
            if (T* found = object->GetComponent<T>()) return found;
        }
        return nullptr;
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return m_components; }
    void DestroyComponent(Component* component);

    // --- tree
    SceneObject* Parent() const { return m_parent; }
    void SetParent(SceneObject* parent, bool keepWorldPlace = true);
    int ChildCount() const { return static_cast<int>(m_children.size()); }
    SceneObject* Child(int index) const;  // none when out of range
    const std::vector<SceneObject*>& Children() const { return m_children; }
    SceneObject* FindChild(std::string_view path) const;  // direct child, or "Panel/Row/Label"
    SceneObject* FindDescendant(std::string_view name) const;
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void DetachChildren();
    void DestroyChildren(bool now = false);
    bool IsDescendantOf(const SceneObject* ancestor) const;  // true for itself
    static uint32_t TreeVersion();  // changes whenever some object gets another parent or place among its siblings

    // --- place; rotations about z are the common case, hence the shorthands
    Vector3 LocalPosition() const { return m_localPosition; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    Vector3 LocalEulerAngles() const { return m_localRotation.EulerAngles(); }
    void SetLocalEulerAngles(Vector3 degrees) { SetLocalRotation(Quaternion::Euler(degrees)); }
    Vector3 LocalScale() const { return m_localScale; }
    void SetLocalScale(Vector3 scale);
    void SetLocalScale(float scale) { SetLocalScale({scale, scale, scale}); }

    Vector3 Position() const { return World().position; }
    void SetPosition(Vector3 position);
    Quaternion Rotation() const { return World().rotation; }
    void SetRotation(Quaternion rotation);
    Vector3 LossyScale() const { return World().scale; }
    Vector3 TransformPoint(Vector3 local) const;
    Vector3 InverseTransformPoint(Vector3 world) const;
    void Translate(Vector3 offset) { SetPosition(Position() + Rotation() * offset); }  // along its own axes

    struct Place {
        Vector3 position;
        Quaternion rotation;
        Vector3 scale{1, 1, 1};
    };
    const Place& World() const;
    uint32_t PlaceVersion() const { return m_placeVersion; }  // changes whenever its world place may have changed

  private:
    friend class Scene;
    friend class Component;
    friend struct std::default_delete<SceneObject>;

    explicit SceneObject(std::string name) : m_name(std::move(name)) {}
    ~SceneObject() override = default;

    void Attach(std::unique_ptr<Component> component, const ComponentType* type);
    void RefreshActive();
    void MarkMoved();
    std::vector<SceneObject*>& Siblings() const;
    void Unlink();
    SceneObject* CopyTree(SceneObject* parent, CloneMap& map) const;
    void EndCallbacks();

    std::string m_name;
    SceneObject* m_parent = nullptr;
    std::vector<SceneObject*> m_children;
    std::vector<std::unique_ptr<Component>> m_components;
    Vector3 m_localPosition;
    Quaternion m_localRotation;
    Vector3 m_localScale{1, 1, 1};
    mutable Place m_world;
    mutable bool m_worldStale = true;
    // Children that have read this place since it last changed. A move marks only them as stale, not ten thousand rows.
    mutable std::vector<SceneObject*> m_followers;
    mutable bool m_follows = false;  // it is in its parent's m_followers
    uint32_t m_placeVersion = 1;
    int m_layer = 0;
    bool m_activeSelf = true;
    bool m_active = false;
    bool m_dying = false;
    bool m_gone = false;
};

// From a template's objects and components to those of its copy.
class CloneMap {
  public:
    // Maps a reference into the template to its counterpart in the copy. References to other objects stay unchanged.
    template <class T>
    Ref<T> operator()(const Ref<T>& original) const {
        const auto found = m_copies.find(original.Get());
        return found == m_copies.end() ? original : Ref<T>(static_cast<T*>(found->second));
    }

  private:
    friend class SceneObject;
    std::unordered_map<const Referable*, Referable*> m_copies;
};

template <class T>
T* Component::GetComponent() const {
    return m_object ? m_object->GetComponent<T>() : nullptr;
}

}  // namespace engine
