#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace engine {
class AssetSource;
class Component;
}  // namespace engine

namespace game {

// Callbacks from the core into the application object and its windows, which are built on top of it. Until they install
// theirs, each hook does nothing or returns an empty value.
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
    // Identifies the sender of a report.
    struct State {
        std::optional<PlayerState> player;
        bool mobileDebug = false;
        std::optional<BuildState> build;
    };
    using Action = std::function<void()>;
    using TextAction = std::function<void(const std::string&)>;

    bool (*IsMainThread)() = [] { return true; };
    std::function<std::optional<State>()> DescribeState = [] { return std::nullopt; };

    // The component that carries the application's own tasks, and the one for start-up tasks.
    std::function<engine::Component*()> GetInstance = [] { return nullptr; };
    std::function<engine::Component*()> GetStartupTaskRunner = [] { return nullptr; };

    std::function<double()> GetTime;  // seconds, corrected by the server's clock; by default the device's clock
    std::function<int32_t()> GetFixedStepCount = [] { return 0; };
    std::function<int32_t()> CountObjectsInSimulation = [] { return 0; };
    std::function<void(int32_t)> SetLibGCDivisor = [](int32_t) {};

    std::function<void()> DisablePersistence = [] {};
    std::function<void()> QueueChanges = [] {};  // hands what has changed to the server layer, which keeps it
    std::function<void(int systemError)> OnWriteTextFileFailed = [](int) {};
    std::function<void()> SoftReset = [] {};
    std::function<void()> Quit;  // after an error; by default the engine's Quit

    std::function<std::string()> GetPlayerAccountCode = [] { return std::string(); };
    // The localized text of a message; by default its id.
    std::function<std::string(std::string_view)> GetMessageText = [](std::string_view id) { return std::string(id); };
    std::function<void(const std::string& title, const std::string& body, const std::string& button, Action onButton)>
        ShowConfirmPopup = [](const std::string&, const std::string&, const std::string&, const Action&) {};
    std::function<bool()> IsConfirmPopupOpen = [] { return false; };
    std::function<void(const std::string& error, const std::string& source, const std::string& detail)>
        RecordErrorEvent = [](const std::string&, const std::string&, const std::string&) {};

    // The downloaded bundle that holds the asset, and its name there; none while bundles are switched off.
    std::function<engine::AssetSource*(std::string_view path, std::string& assetName)> FindBundle =
        [](std::string_view, std::string&) { return nullptr; };

    std::function<std::string()> GetServerBaseUrl = [] { return std::string(); };
    // Posts wire lines to the log collector by way of the game-server layer.
    std::function<void(const std::string& lines, Action onSuccess, TextAction onFailure)> PostSplunkLog =
        [](const std::string&, const Action&, const TextAction&) {};

    ApplicationHooks();
};

ApplicationHooks& Application();

}  // namespace game
