#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace game {

// What the core asks of the application object, which is built on top of it. Until the application installs itself,
// each hook answers neutrally.
struct ApplicationHooks {
    struct PlayerState {
        int64_t id = 0;
        std::string name;
        std::optional<std::string> nation;  // missing without a player model
    };
    struct BuildState {
        std::string branch;
        std::string masterVersion;
    };
    // Who sends a report.
    struct State {
        std::optional<PlayerState> player;
        bool mobileDebug = false;
        std::optional<BuildState> build;
    };

    bool (*IsMainThread)() = [] { return true; };
    std::function<std::optional<State>()> DescribeState = [] { return std::nullopt; };
};

ApplicationHooks& Application();

}  // namespace game
