#pragma once

#include <string>

namespace game {

// Short lines on the screen for developers, one after the other: errors in red. Nobody else sees them.
struct DebugMessage {
    static void Add(const std::string& message) { AddTimed(message, 3, 1); }
    static void AddError(const std::string& message);
    static void AddTimed(const std::string& message, float showSeconds, float fadeSeconds);
    static void ClearAll();
};

}  // namespace game
