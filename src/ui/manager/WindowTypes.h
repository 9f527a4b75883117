#pragma once

#include <array>
#include <type_traits>

#include "engine/SceneObject.h"
#include "ui/manager/WindowIds.h"

namespace game {

// Type information for a registered window controller.
struct WindowType {
    // The controller, as a pointer to its own class and as a component.
    struct Controller {
        void* self = nullptr;
        engine::Ref<engine::Component> component;
    };
    Controller (*take)(engine::SceneObject& window) = nullptr;  // none: a window without a controller
    void (*init)(void* self) = nullptr;
    void (*restart)(void* self) = nullptr;  // if a task that sets it up was ended
    void (*cancel)(void* self) = nullptr;
    bool (*isInUse)(void* self) = nullptr;  // while hidden, too: it then stays when memory is needed
};

// The registered window controllers. Each registers in its own source file, with REGISTER_WINDOW.
class WindowTypes {
  public:
    static const WindowType& Get(WindowId id) { return State()[static_cast<size_t>(id)]; }

    template <class T>
    static void Add() {
#define WINDOW(accessor, file, Controller, flags) \
    if (std::is_same_v<T, Controller>) State()[static_cast<size_t>(WindowId::accessor)] = TypeOf<T>();
#define PLAIN_WINDOW(accessor, file, flags)
#include "ui/manager/Windows.inc"
    }
    // Registers a class that is local to its source file. Windows.inc lists such a window as PLAIN_WINDOW.
    template <class T>
    static void AddAs(WindowId id) {
        State()[static_cast<size_t>(id)] = TypeOf<T>();
    }

  private:
    using Table = std::array<WindowType, WINDOW_COUNT>;
    static Table& State();

    template <class T>
    static WindowType TypeOf() {
        WindowType type;
        type.take = [](engine::SceneObject& window) -> WindowType::Controller {
            T* controller = window.GetOrAddComponent<T>();
            if constexpr (requires { controller->BindFields(); }) controller->BindFields();
            return {controller, engine::Ref<engine::Component>(controller)};
        };
        if constexpr (requires(T& controller) { controller.Init(); })
            type.init = [](void* self) { static_cast<T*>(self)->Init(); };
        if constexpr (requires(T& controller) { controller.CancelInit(); }) {
            type.restart = [](void* self) {
                T& controller = *static_cast<T*>(self);
                if (!controller.IsInitialized() && !controller.IsInitializing()) controller.Init();
            };
            type.cancel = [](void* self) { static_cast<T*>(self)->CancelInit(); };
        }
        if constexpr (requires(const T& controller) { controller.IsInUse(); })
            type.isInUse = [](void* self) { return static_cast<const T*>(self)->IsInUse(); };
        return type;
    }
};

}  // namespace game

// Stands at the end of the controller's source file.
#define REGISTER_WINDOW(Controller) \
    [[maybe_unused]] static const bool isRegistered##Controller = (WindowTypes::Add<Controller>(), true)
