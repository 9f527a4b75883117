#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/SmallerDictionary.h"

namespace game {

// The studio's own panel for logs and commands. It is never shown, because this game has the Terminal: log messages are
// ignored, and commands can only be looked up.
struct DebugManager {
    struct Command {
        std::string name, description;
        std::function<void(const std::vector<std::string>& words)> callback;  // the name, then the arguments
    };
    static inline SmallerDictionary<std::string, Command> commands;

    static void Log(std::string_view) {}
    static void LogWarning(std::string_view) {}
    static void LogError(std::string_view) {}
    static void AddCommand(Command command) {  // a name is taken only once
        const std::string name = command.name;
        commands.Add(name, std::move(command));
    }
    static bool IsDebugPanelVisible() { return false; }
};

}  // namespace game
