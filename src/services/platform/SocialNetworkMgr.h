#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

enum class SocialNetwork : int32_t { FACEBOOK, GOOGLEPLAY, GAMECENTER, HVKITE, APPLE };

std::optional<SocialNetwork> ParseSocialNetwork(std::string_view name);
std::string_view ToText(SocialNetwork network);

namespace SocialNetworkExtensions {
// Whether an account there leads back to the player's city.
constexpr bool IsUsedForRecovery(SocialNetwork network) {
    return network == SocialNetwork::HVKITE || network == SocialNetwork::APPLE;
}
}  // namespace SocialNetworkExtensions

// The player's accounts elsewhere, and which of them the player wants to use.
struct SocialNetworkMgr {
    static JsonValue GetSaveObject();  // the preferences: flags by the networks' names
    static void Load(const JsonValue& preferences);
    static void SetPreference(SocialNetwork network, bool isWanted);

    PENDING("social networks: linking accounts, and the friends there");
    using Connected = std::function<void(bool success, int32_t errorCode)>;
    static bool IsAvailable(SocialNetwork) { return false; }
    static bool IsConnectedTo(SocialNetwork) { return false; }
    static void ConnectTo(SocialNetwork, const Connected& OnComplete) { OnComplete(false, 0); }
    static void LogEventFacebook(std::string_view, float) {}  // name, value
    static void SoftConnect() {}                              // adopts the platform's login
    static void UnlockAchievement(std::string_view) {}        // by its id at the game services
    static void ShowAchievements() {}
    static void SetRegistered(SocialNetwork, bool) {}
    static void LogPurchaseFacebook(float, std::string_view) {}  // amount, currency
    static JsonValue GetNetworks() { return {}; }  // ids of linked accounts by the networks' names; null: none
};

}  // namespace game
