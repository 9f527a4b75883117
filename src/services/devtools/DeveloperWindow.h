#pragma once

#include "engine/SceneObject.h"

namespace game {

// The developers' windows aren't known to WinMgr. Each is loaded on first use, and only with --developer-tools.
engine::SceneObject* LoadDeveloperWindow(const char* templateName);

template <class T>
T* DeveloperWindow(const char* templateName) {
    static engine::Ref<T> s_window;
    if (s_window) return s_window.Get();
    engine::SceneObject* object = LoadDeveloperWindow(templateName);
    if (!object) return nullptr;
    T* window = object->GetOrAddComponent<T>();
    window->BindFields();
    window->Init();
    s_window = window;
    return window;
}

}  // namespace game
