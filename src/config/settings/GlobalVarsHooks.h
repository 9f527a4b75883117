#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>

namespace game {

enum class TagEnum : uint16_t;
struct BXmlNode;
class PlayerModel;
class WarSeasonButtonConfig;
struct BundleReplacerConfig;

// Callbacks from the global settings into the game above them. Until an owner installs its hooks, they do nothing or
// return an empty value.
struct GlobalVarsHooks {
    std::function<bool()> IsLowEndDevice = [] { return false; };
    std::function<bool()> IsAndroid = [] { return false; };
    std::function<void()> ResetScreenTimeout = [] {};
    std::function<std::recursive_mutex&()> PersistenceLock = []() -> std::recursive_mutex& {
        static std::recursive_mutex lock;
        return lock;
    };
    std::function<bool()> IsAtPeacefulHome = [] { return false; };

    std::function<const PlayerModel*()> GetHomePlayer = [] { return nullptr; };
    std::function<int32_t(const PlayerModel&)> GetAge = [](auto&) { return 1; };
    std::function<int32_t(const PlayerModel&, TagEnum stat)> GetTotalStat = [](auto&, TagEnum) { return 0; };

    std::function<std::optional<int32_t>()> GetRoadLevel = [] { return std::nullopt; };  // none without a road

    std::function<void()> RemoveHermitageArtifactsInBonusExhibit = [] {};
    std::function<void()> HideMuseumWin = [] {};
    // Does nothing before the configuration is loaded.
    std::function<void(bool enabled)> ToggleHermitageExhibitions = [](bool) {};

    // Readers of the nodes that belong to other subsystems.
    std::function<void(const BXmlNode&)> SetTCosts = [](auto&) {};
    std::function<void(const BXmlNode&)> SetRCosts = [](auto&) {};
    std::function<std::shared_ptr<WarSeasonButtonConfig>(const BXmlNode&)> ReadWarSeasonButton = [](auto&) {
        return nullptr;
    };
    std::function<std::shared_ptr<BundleReplacerConfig>(const BXmlNode&)> ReadBundleReplacement = [](auto&) {
        return nullptr;
    };
};

GlobalVarsHooks& SettingsHooks();

}  // namespace game
