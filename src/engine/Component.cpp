/*
 * Runs a component's callbacks when its enabled flag or its object's active state changes, and
 * ties its tasks to that object. RefreshLive compares the wanted state with the last one, calls
 * Awake once, then updates the scene's lists of frequent callbacks and calls OnEnable or
 * OnDisable. Tasks start only on an active object and stop when it becomes inactive or the
 * component is destroyed.
 */
#include "engine/Component.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>
#include <typeinfo>

#include "engine/SceneObject.h"
#include "engine/SceneState.h"

namespace engine {

// Only the enabled flag is taken over. The life-cycle flags start afresh, so the copy gets its own
// Awake and Start.
Component::Component(const Component& other) : Referable(other), m_enabled(other.m_enabled) {}

Component::~Component() {
    StopAllTasks();
}

const std::string& Component::Name() const {
    static const std::string none;
    return m_object ? m_object->Name() : none;
}

std::string Component::Place() const {
    const char* raw = typeid(*this).name();
    int status = 0;
    char* demangled = abi::__cxa_demangle(raw, nullptr, nullptr, &status);
    // Demangling gives null on failure, and then the raw name has to do. The buffer comes from
    // malloc, hence the free() below.
    std::string place = demangled ? demangled : raw;
    std::free(demangled);
    return place + " on \"" + Name() + "\"";
}

void Component::SetEnabled(bool enabled) {
    if (m_enabled == enabled) return;
    m_enabled = enabled;
    RefreshLive();
}

// Runs the callbacks that the component's new state calls for. If a callback changes that state again, the nested call
// does the rest.
void Component::RefreshLive() {
    if (!m_object) return;
    const bool live = m_enabled && m_object->IsActive();
    if (live && !m_awake) {
        // Set before the call, so that a nested RefreshLive() can't run Awake twice.
        m_awake = true;
        Guarded(*this, "Awake", [this] { Awake(); });
        // If Awake() disabled the component, OnEnable must not follow.
        if ((m_enabled && m_object->IsActive()) != live) return;
    }
    if (live != m_live) {
        // Also set before the callbacks, so that a nested change compares with the new state.
        m_live = live;
        SceneState& scene = TheScene();
        const uint16_t has = m_type->has;
        if (live) {
            if (!m_started) scene.starting.push_back(this);
            if (has & ComponentType::FIXED) scene.fixed.Add(this);
            if (has & ComponentType::UPDATE) scene.update.Add(this);
            if (has & ComponentType::LATE) scene.late.Add(this);
            Guarded(*this, "OnEnable", [this] { OnEnable(); });
        } else {
            if (has & ComponentType::FIXED) scene.fixed.Remove(this);
            if (has & ComponentType::UPDATE) scene.update.Remove(this);
            if (has & ComponentType::LATE) scene.late.Remove(this);
            Guarded(*this, "OnDisable", [this] { OnDisable(); });
        }
    }
    // Disabling the component alone leaves its tasks running; only an inactive object ends them.
    if (m_object && !m_object->IsActive()) StopAllTasks();
}

TaskHandle Component::StartTask(Task task) {
    if (!m_object || !m_object->IsActive()) {
        Report(Severity::Error, "A task was refused because its object is inactive: " + Place());
        return {};
    }
    return Tasks::Start(this, std::move(task));
}

void Component::StopAllTasks() {
    if (!m_tasks.empty()) Tasks::StopAll(this);
}

namespace {
// Both parameters are values, because the coroutine outlives the call and references would dangle.
Task RunAfter(double seconds, std::function<void()> action) {
    co_await Seconds(seconds);
    action();
}
}  // namespace

TaskHandle Component::After(double seconds, std::function<void()> action) {
    return StartTask(RunAfter(seconds, std::move(action)));
}

void CallbackList::Remove(Component* component) {
    const auto found = std::find(m_entries.begin(), m_entries.end(), component);
    if (found == m_entries.end()) return;
    // Blanking the entry leaves the others at their positions, where erasing would shift them.
    if (m_depth > 0) {
        *found = nullptr;
        m_holes = true;
    } else {
        m_entries.erase(found);
    }
}

}  // namespace engine
