/*
 * Keeps the tree of scene objects with their components, active state and world places. A linked
 * object stands in its parent's children or in the scene's roots, and m_parent must agree with
 * that list. Active state flows from parent to child and runs callbacks on the way; these may
 * change the tree, so flags are set early and loops often use copies or references. World places
 * are computed on demand and cached until the object or a parent above it moves. Destroying ends
 * callbacks and references at once but leaves the memory to the graveyard, which Scene frees
 * later.
 */
#include "engine/SceneObject.h"

#include <algorithm>

#include "engine/SceneState.h"

namespace engine {

SceneObject* SceneObject::Create(std::string name, SceneObject* parent) {
    auto* object = CreateInactive(std::move(name), parent);
    object->SetActive(true);
    return object;
}

SceneObject* SceneObject::CreateInactive(std::string name, SceneObject* parent) {
    auto* object = new SceneObject(std::move(name));
    // Switched off so that SetActive(true) in Create() sees a change; with the flag already on it
    // would return at once and the object would stay inactive.
    object->m_activeSelf = false;
    object->m_parent = parent;
    object->Siblings().push_back(object);
    return object;
}

SceneObject* SceneObject::Find(std::string_view name) {
    for (SceneObject* root : TheScene().roots) {
        if (!root->m_active) continue;
        if (root->m_name == name) return root;
        SceneObject* found = root->FindDescendant(name);
        if (found && found->m_active) return found;
    }
    return nullptr;
}

// --- life

SceneObject* SceneObject::Clone(SceneObject* parent) const {
    CloneMap map;
    // Copies are inactive at first, so attaching their components wakes nothing. OnCloned then
    // runs through the whole copied tree with a complete map, and only RefreshActive() at the end
    // makes components live.
    SceneObject* copy = CopyTree(nullptr, map);
    std::vector<SceneObject*> open{copy};
    while (!open.empty()) {
        const SceneObject* object = open.back();
        open.pop_back();
        for (const auto& component : object->m_components) {
            Guarded(*component, "OnCloned", [&] { component->OnCloned(map); });
        }
        open.insert(open.end(), object->m_children.begin(), object->m_children.end());
    }
    copy->m_parent = parent;
    copy->Siblings().push_back(copy);
    copy->RefreshActive();
    return copy;
}

SceneObject* SceneObject::CopyTree(SceneObject* parent, CloneMap& map) const {
    auto* copy = new SceneObject(m_name);
    map.m_copies[this] = copy;
    copy->m_parent = parent;
    copy->m_localPosition = m_localPosition;
    copy->m_localRotation = m_localRotation;
    copy->m_localScale = m_localScale;
    copy->m_layer = m_layer;
    copy->m_activeSelf = m_activeSelf;
    for (const auto& component : m_components) {
        if (!component->m_type->copy) {
            Report(Severity::Error, "This kind of component can't be copied: " + component->Place());
            continue;
        }
        auto twin = component->m_type->copy(*component);
        map.m_copies[component.get()] = twin.get();
        copy->Attach(std::move(twin), component->m_type);
    }
    for (const SceneObject* child : m_children) {
        // Children marked by Destroy() are left out of the copy.
        if (!child->m_dying) copy->m_children.push_back(child->CopyTree(copy, map));
    }
    return copy;
}

void SceneObject::Destroy() {
    if (m_dying || m_gone) return;
    m_dying = true;
    TheScene().dying.push_back(this);
}

void SceneObject::DestroyNow() {
    if (m_gone) return;
    // Set first, so that a callback destroying this object again returns at once, and so that
    // RefreshActive() turns the subtree off before any OnDestroy runs. Unlink() needs m_parent to
    // find the right list, so that is cleared after it.
    m_dying = m_gone = true;
    RefreshActive();
    EndCallbacks();
    Unlink();
    m_parent = nullptr;
    TheScene().graveyard.push_back(this);
}

// Runs OnDestroy in the subtree, and invalidates all references into it.
void SceneObject::EndCallbacks() {
    m_dying = m_gone = true;
    // A copy, as callbacks may change the list. A child destroyed meanwhile only goes to the
    // graveyard, so its pointer can still be asked for m_gone. Children end before their parent,
    // whose references still work during their OnDestroy.
    const auto children = m_children;
    for (SceneObject* child : children) {
        if (!child->m_gone) child->EndCallbacks();
    }
    for (size_t i = 0; i < m_components.size(); ++i) {
        Component& component = *m_components[i];
        if (component.m_awake) Guarded(component, "OnDestroy", [&] { component.OnDestroy(); });
        component.StopAllTasks();
        component.InvalidateRefs();
    }
    InvalidateRefs();
}

void SceneObject::SetActive(bool active) {
    if (m_activeSelf == active) return;
    m_activeSelf = active;
    RefreshActive();
}

void SceneObject::RefreshActive() {
    // With a parent on, its child off and a grandchild on, only the parent is active. Switching
    // the child on makes both lower ones active, as each level reads the m_active that its parent
    // has just received.
    const bool active = m_activeSelf && !m_gone && (!m_parent || m_parent->m_active);
    if (active == m_active) return;
    m_active = active;
    for (size_t i = 0; i < m_components.size(); ++i) {
        m_components[i]->RefreshLive();
        if (m_active != active) return;  // a callback changed it again, and that call did the rest
    }
    if (m_children.empty()) return;
    // References, because callbacks below one child may destroy another. A child moved elsewhere
    // meanwhile works out its state from its present parent.
    const std::vector<Ref<SceneObject>> children(m_children.begin(), m_children.end());
    for (const auto& child : children) {
        if (SceneObject* object = child.Get()) object->RefreshActive();
        if (m_active != active) return;
    }
}

void SceneObject::SetLayer(int layer, bool withChildren) {
    m_layer = layer;
    if (!withChildren) return;
    for (SceneObject* child : m_children) child->SetLayer(layer, true);
}

// --- components

void SceneObject::Attach(std::unique_ptr<Component> component, const ComponentType* type) {
    // Owner, type and list entry are in place before RefreshLive(), so callbacks can already look
    // the component up. On an inactive object that call waits for RefreshActive().
    component->m_object = this;
    component->m_type = type;
    m_components.push_back(std::move(component));
    if (m_active) m_components.back()->RefreshLive();
}

void SceneObject::DestroyComponent(Component* component) {
    const auto found = std::find_if(m_components.begin(), m_components.end(),
                                    [component](const auto& entry) { return entry.get() == component; });
    if (found == m_components.end()) return;
    // Callbacks from here on may add components and so move the list's storage. The first iterator
    // is therefore not used again, and the entry is looked up anew.
    component->SetEnabled(false);
    if (component->m_awake) Guarded(*component, "OnDestroy", [&] { component->OnDestroy(); });
    component->StopAllTasks();
    component->InvalidateRefs();
    // One of its callbacks may be running, so an extra object in the graveyard keeps it alive until then.
    const auto entry = std::find_if(m_components.begin(), m_components.end(),
                                    [component](const auto& e) { return e.get() == component; });
    // Never linked into the tree; it only owns the component until FreeBuried() deletes both.
    auto* rest = new SceneObject(m_name);
    rest->m_gone = true;
    rest->m_components.push_back(std::move(*entry));
    m_components.erase(entry);
    TheScene().graveyard.push_back(rest);
}

// --- tree

namespace {
uint32_t s_treeVersion = 1;
}

uint32_t SceneObject::TreeVersion() {
    return s_treeVersion;
}

std::vector<SceneObject*>& SceneObject::Siblings() const {
    return m_parent ? m_parent->m_children : TheScene().roots;
}

void SceneObject::Unlink() {
    // Must run while m_parent is still the old one. The entry in m_followers has to go too, or a
    // later move of that parent would reach an object that is no longer its child.
    std::erase(Siblings(), this);
    if (std::exchange(m_follows, false)) std::erase(m_parent->m_followers, this);
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPlace) {
    if (parent == m_parent || m_gone) return;
    // IsDescendantOf() is true for the object itself, so this also refuses an object as its own
    // parent.
    if (parent && parent->IsDescendantOf(this)) {
        Report(Severity::Error,
               "\"" + m_name + "\" can't become a child of its own descendant \"" + parent->m_name + "\"");
        return;
    }
    // A copy taken before unlinking, since World() returns a reference to a cache that is
    // overwritten once the parent has changed.
    const Place place = World();
    Unlink();
    ++s_treeVersion;
    m_parent = parent;
    Siblings().push_back(this);
    MarkMoved();
    if (keepWorldPlace) {
        const Vector3 outer = parent ? parent->World().scale : Vector3{1, 1, 1};
        // World scale 2 under a new parent of scale 4 becomes local scale 0.5. Under a parent of
        // scale 0 it stays 2, which avoids the division.
        const auto divide = [](float a, float b) { return b != 0 ? a / b : a; };
        SetPosition(place.position);
        SetRotation(place.rotation);
        SetLocalScale({divide(place.scale.x, outer.x), divide(place.scale.y, outer.y), divide(place.scale.z, outer.z)});
    }
    RefreshActive();
}

SceneObject* SceneObject::Child(int index) const {
    return index >= 0 && index < ChildCount() ? m_children[static_cast<size_t>(index)] : nullptr;
}

SceneObject* SceneObject::FindChild(std::string_view path) const {
    // For "Panel/Row/Label" the name is "Panel", and the call below gets "Row/Label". If the first
    // "Panel" doesn't contain the rest, later children of that name are tried.
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (SceneObject* child : m_children) {
        if (child->m_name != name) continue;
        if (slash == std::string_view::npos) return child;
        if (SceneObject* found = child->FindChild(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

SceneObject* SceneObject::FindDescendant(std::string_view name) const {
    for (SceneObject* child : m_children) {
        if (child->m_name == name) return child;
        if (SceneObject* found = child->FindDescendant(name)) return found;
    }
    return nullptr;
}

int SceneObject::SiblingIndex() const {
    const auto& siblings = Siblings();
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    auto& siblings = Siblings();
    ++s_treeVersion;
    // The index counts with the object taken out: of A, B, C, moving A to 1 gives B, A, C. Values
    // out of range are clamped, so -1 means the front and 99 the end.
    std::erase(siblings, this);
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), this);
}

void SceneObject::DetachChildren() {
    const auto children = m_children;
    for (SceneObject* child : children) child->SetParent(nullptr);
}

void SceneObject::DestroyChildren(bool now) {
    const std::vector<Ref<SceneObject>> children(m_children.begin(), m_children.end());
    for (const auto& child : children) {
        if (!child) continue;
        now ? child->DestroyNow() : child->Destroy();
    }
}

bool SceneObject::IsDescendantOf(const SceneObject* ancestor) const {
    for (const SceneObject* object = this; object; object = object->m_parent) {
        if (object == ancestor) return true;
    }
    return false;
}

// --- place

void SceneObject::SetLocalPosition(Vector3 position) {
    if (position == m_localPosition) return;
    m_localPosition = position;
    MarkMoved();
}

void SceneObject::SetLocalRotation(Quaternion rotation) {
    if (rotation == m_localRotation) return;
    m_localRotation = rotation;
    MarkMoved();
}

void SceneObject::SetLocalScale(Vector3 scale) {
    if (scale == m_localScale) return;
    m_localScale = scale;
    MarkMoved();
}

// Computing an object's world place also computes its parents'. So if this one is stale, everything below it is stale
// too.
void SceneObject::MarkMoved() {
    if (m_worldStale) return;
    m_worldStale = true;
    // Several moves without a read in between raise the version once. Code that compares versions
    // must read World() after each change, or the next move leaves the number as it was.
    ++m_placeVersion;
    for (SceneObject* child : m_followers) {
        child->m_follows = false;
        child->MarkMoved();
    }
    m_followers.clear();
}

const SceneObject::Place& SceneObject::World() const {
    if (!m_worldStale) return m_world;
    m_worldStale = false;
    if (!m_parent) {
        m_world = {m_localPosition, m_localRotation, m_localScale};
    } else {
        const Place& outer = m_parent->World();
        // A child that moves by itself turns stale but stays in its parent's list, so m_follows
        // prevents a second entry. Without an entry, a later move of the parent wouldn't make this
        // place stale.
        if (!std::exchange(m_follows, true)) m_parent->m_followers.push_back(const_cast<SceneObject*>(this));
        const Vector3 scaled{m_localPosition.x * outer.scale.x, m_localPosition.y * outer.scale.y,
                             m_localPosition.z * outer.scale.z};
        // Scaled, then turned, then shifted: local x 3 under an unturned parent at x 10 with scale
        // 2 ends at x 16.
        m_world.position = outer.position + outer.rotation * scaled;
        m_world.rotation = outer.rotation * m_localRotation;
        m_world.scale = {m_localScale.x * outer.scale.x, m_localScale.y * outer.scale.y,
                         m_localScale.z * outer.scale.z};
    }
    return m_world;
}

void SceneObject::SetPosition(Vector3 position) {
    SetLocalPosition(m_parent ? m_parent->InverseTransformPoint(position) : position);
}

void SceneObject::SetRotation(Quaternion rotation) {
    // World() computes outer * local, so the inverse must stand on the left; the order of
    // quaternion products matters.
    SetLocalRotation(m_parent ? m_parent->World().rotation.Inverse() * rotation : rotation);
}

Vector3 SceneObject::TransformPoint(Vector3 local) const {
    const Place& place = World();
    return place.position +
           place.rotation * Vector3{local.x * place.scale.x, local.y * place.scale.y, local.z * place.scale.z};
}

Vector3 SceneObject::InverseTransformPoint(Vector3 world) const {
    const Place& place = World();
    // Undoes TransformPoint() in reverse order: x 16 less 10, divided by scale 2, gives 3 again.
    // An axis of scale 0 can't be undone and yields 0.
    const Vector3 turned = place.rotation.Inverse() * (world - place.position);
    const auto divide = [](float a, float b) { return b != 0 ? a / b : 0.0f; };
    return {divide(turned.x, place.scale.x), divide(turned.y, place.scale.y), divide(turned.z, place.scale.z)};
}

}  // namespace engine
