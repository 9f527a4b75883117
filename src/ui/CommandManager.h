/*
 * Accepts handlers under a name, optionally with a tag; the bodies are empty, so a handler is
 * dropped and not run.
 */
#pragma once

#include <functional>
#include <string_view>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// Commands that windows and guided sequences name.
struct CommandManager {
    PENDING("commands by name");
    static void Register(std::string_view, std::function<void()>) {}
    // A lambda's parameters decide between this overload and the one above.
    static void Register(std::string_view, std::function<void(EntityController&)>) {}
    static void Register(std::string_view, TagEnum, std::function<void(EntityController&)>) {}
};

}  // namespace game
