#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "core/io/JsonValue.h"
#include "server/RequestLock.h"

namespace game {

enum class SocialNetwork : int32_t { FACEBOOK, GOOGLEPLAY, GAMECENTER, HVKITE, APPLE };
enum class ZelErrorCode : int32_t;

std::optional<SocialNetwork> ParseSocialNetwork(std::string_view name);
std::string_view ToText(SocialNetwork network);

namespace SocialNetworkExtensions {
// Whether an account there leads back to the player's city.
constexpr bool IsUsedForRecovery(SocialNetwork network) {
    return network == SocialNetwork::HVKITE || network == SocialNetwork::APPLE;
}
}  // namespace SocialNetworkExtensions

// The player's accounts elsewhere: which of them the player wants to use (saved with the player), and which the game
// server has confirmed. Only the publisher's platform can be reached; the other networks are never connected.
struct SocialNetworkMgr {
    static JsonValue GetSaveObject();  // the preferences: flags by the networks' names
    static void Load(const JsonValue& preferences);
    static void SetPreference(SocialNetwork network, bool isWanted);
    static void SetRegistered(SocialNetwork network, bool isRegistered);
    static bool IsRegistered(SocialNetwork network);
    static bool IsAvailable(SocialNetwork network) { return network == SocialNetwork::HVKITE; }
    static bool IsConnectedTo(SocialNetwork network);
    static JsonValue GetNetworks();  // ids of linked accounts by the networks' names
    static std::string GetNetwork(SocialNetwork network);

    using Connected = std::function<void(bool success, int32_t errorCode)>;
    static inline RequestLock kiteLoginInProgress;  // suppresses the question for idle players during a login
    static void ConnectTo(SocialNetwork network, const Connected& OnComplete);
    // Moves the account's link from the other city, which the player has seen, to this one.
    static void OverwriteConnection(SocialNetwork network, int32_t otherCity, std::function<void(bool)> OnComplete);
    static void DisconnectFrom(SocialNetwork network);  // logs out of the platform, and starts over as a new guest
    // The account that is logged in has another city than the one that the login has opened.
    static inline bool hasOtherCity = false;
    static void SoftConnect();  // at home after a login: asks again which city to keep, if that is still open

    // Other companies' services: nothing listens.
    static void LogEventFacebook(std::string_view, float) {}
    static void LogPurchaseFacebook(float, std::string_view) {}
    static void UnlockAchievement(std::string_view) {}
};

}  // namespace game
