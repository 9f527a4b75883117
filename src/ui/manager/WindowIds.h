#pragma once

#include <cstdint>

namespace engine {
class SceneObject;
}

namespace game {

#define WINDOW(accessor, file, Controller, flags) class Controller;
#define PLAIN_WINDOW(accessor, file, flags)
#include "ui/manager/Windows.inc"

// Every window, by the name of its accessor in WinMgr.
enum class WindowId : uint8_t {
#define WINDOW(accessor, file, Controller, flags) accessor,
#define PLAIN_WINDOW(accessor, file, flags) accessor,
#include "ui/manager/Windows.inc"
    COUNT
};

inline constexpr int WINDOW_COUNT = static_cast<int>(WindowId::COUNT);

enum class Load : uint8_t { IfNeeded, Never };

}  // namespace game
