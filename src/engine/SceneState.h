#pragma once

#include <exception>
#include <string_view>
#include <vector>

#include "engine/Component.h"
#include "engine/Ref.h"
#include "engine/Report.h"

// State shared by Scene, SceneObject and Component. Internal to the engine.
namespace engine {

// Live components that have one kind of callback, in the order in which they became live. Callbacks may add and remove
// entries: removed ones leave a hole that is closed after the walk, added ones wait for the next walk.
class CallbackList {
  public:
    void Add(Component* component) { m_entries.push_back(component); }
    void Remove(Component* component);
    template <class Call>
    void Walk(Call call);
    void Clear() { m_entries.clear(); }

  private:
    std::vector<Component*> m_entries;
    int m_depth = 0;
    bool m_holes = false;
};

struct SceneState {
    std::vector<SceneObject*> roots;
    CallbackList fixed, update, late;
    std::vector<Ref<Component>> starting;
    std::vector<Ref<SceneObject>> dying;
    std::vector<SceneObject*> graveyard;  // gone for everyone, freed when no callback of theirs can be running
};
SceneState& TheScene();

struct ComponentAccess {
    static bool HasStarted(const Component& component) { return component.m_started; }
    static void MarkStarted(Component& component) { component.m_started = true; }
    static std::vector<TaskRun*>& TasksOf(Component& component) { return component.m_tasks; }
};

// Runs one callback. An error that leaves it ends this callback alone.
template <class Call>
void Guarded(const Component& component, std::string_view callback, Call call) {
    try {
        call();
    } catch (const std::exception& error) {
        ReportException(std::string(callback) + " of " + component.Place(), error.what());
    } catch (...) {
        ReportException(std::string(callback) + " of " + component.Place(), "unknown error");
    }
}

template <class Call>
void CallbackList::Walk(Call call) {
    const size_t count = m_entries.size();
    ++m_depth;
    for (size_t i = 0; i < count; ++i) {
        Component* component = m_entries[i];
        if (component && ComponentAccess::HasStarted(*component)) call(*component);
    }
    if (--m_depth == 0 && m_holes) {
        std::erase(m_entries, nullptr);
        m_holes = false;
    }
}

}  // namespace engine
