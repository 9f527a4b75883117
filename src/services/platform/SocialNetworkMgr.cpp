/*
 * Keeps two facts about each outside account: whether the player wants it, which is saved, and
 * whether the game server has confirmed it, which lasts only until the next Load. ConnectTo first
 * obtains a platform login with a name, then has ServerHVMREST link the city, and the replies
 * update both facts. SoftConnect and OverwriteConnection repeat that link request, to reopen or to
 * settle a conflict between two cities. DisconnectFrom clears both facts and, for the platform,
 * reboots the game.
 */
#include "services/platform/SocialNetworkMgr.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "services/platform/Kite.h"
#include "services/platform/KiteHelper.h"
#include "services/platform/ServerAccounts.h"

namespace game {

namespace {
// The order must match the enum, since ToText uses the value as an index and ParseSocialNetwork
// turns the index back into a value: "HVKITE" is at 3. The names are also the keys of the saved
// preferences, so a renamed one would no longer find its flag.
constexpr std::string_view SOCIAL_NETWORKS[] = {"FACEBOOK", "GOOGLEPLAY", "GAMECENTER", "HVKITE", "APPLE"};
JsonValue s_networkPreferences;  // a map, or nothing yet
std::set<SocialNetwork> s_registeredNetworks;

// A guest is logged in to the platform too, but doesn't count here: only a login by name and
// password does.
bool HasPlatformLogin() {
    return Kite::GetLoginType() == ZelLoginType::ZelLoginTypeEmail;
}
}  // namespace

std::optional<SocialNetwork> ParseSocialNetwork(std::string_view name) {
    // The comparison is exact, so "hvkite" in small letters gives no network.
    const auto* found = std::ranges::find(SOCIAL_NETWORKS, name);
    if (found == std::end(SOCIAL_NETWORKS)) return std::nullopt;
    return SocialNetwork{static_cast<int32_t>(found - std::begin(SOCIAL_NETWORKS))};
}

std::string_view ToText(SocialNetwork network) {
    // There is no range check; the value must be one of the enum's five.
    return SOCIAL_NETWORKS[static_cast<size_t>(network)];
}

JsonValue SocialNetworkMgr::GetSaveObject() {
    // Before the first preference there is no map yet, and the save then gets an empty one.
    return s_networkPreferences.IsMap() ? s_networkPreferences : JsonValue::MakeMap();
}

void SocialNetworkMgr::Load(const JsonValue& preferences) {
    // Confirmations belong to the player loaded before and must not pass to the next one.
    s_registeredNetworks.clear();
    s_networkPreferences = preferences.IsMap() ? preferences : JsonValue();
    // Not saved: the player is still being loaded, and the next login sets it again.
    if (HasPlatformLogin()) s_networkPreferences.Set(ToText(SocialNetwork::HVKITE), true);
}

void SocialNetworkMgr::SetPreference(SocialNetwork network, bool isWanted) {
    // An unchanged flag returns early, which spares a save when a reply only repeats what is
    // known.
    if (s_networkPreferences[ToText(network)] == JsonValue(isWanted)) return;
    s_networkPreferences.Set(ToText(network), isWanted);
    // When saving isn't allowed now, the flag stays in memory, where GetSaveObject will find it.
    if (Main::ShouldSaveInBattle()) Main::SavePlayerModel();
}

void SocialNetworkMgr::SetRegistered(SocialNetwork network, bool isRegistered) {
    if (isRegistered)
        s_registeredNetworks.insert(network);
    else
        s_registeredNetworks.erase(network);
}

bool SocialNetworkMgr::IsRegistered(SocialNetwork network) {
    return s_registeredNetworks.contains(network);
}

bool SocialNetworkMgr::IsConnectedTo(SocialNetwork network) {
    // The server's confirmation isn't part of this. A player with a platform login whose link
    // request failed to register is therefore missing from GetNetworks, which asks for both.
    return network == SocialNetwork::HVKITE && HasPlatformLogin() && s_networkPreferences[ToText(network)].ToBool();
}

JsonValue SocialNetworkMgr::GetNetworks() {
    JsonValue networks = JsonValue::MakeMap();
    constexpr SocialNetwork PLATFORM = SocialNetwork::HVKITE;
    if (IsConnectedTo(PLATFORM) && IsRegistered(PLATFORM)) networks.Set(ToText(PLATFORM), GetNetwork(PLATFORM));
    return networks;
}

std::string SocialNetworkMgr::GetNetwork(SocialNetwork network) {
    return network == SocialNetwork::HVKITE ? KiteHelper::User().ZelSN : std::string();
}

void SocialNetworkMgr::ConnectTo(SocialNetwork network, const Connected& OnComplete) {
    if (network != SocialNetwork::HVKITE) return;
    // Held across two asynchronous steps, so both the link's reply and the platform's refusal have
    // to release it.
    kiteLoginInProgress.TryHold();
    const auto link = [OnComplete] {
        constexpr SocialNetwork PLATFORM = SocialNetwork::HVKITE;
        ServerHVMREST::NetworkLoginPlayer(Main::GetUserId(), PLATFORM, GetNetwork(PLATFORM),
                                          [OnComplete](bool isLinked) {
                                              if (isLinked) SetRegistered(PLATFORM, true);
                                              // Released before the caller is told, so that the
                                              // caller may start another login right away.
                                              kiteLoginInProgress.Release();
                                              // The code is 0 even when linking has failed: the
                                              // platform accepted the login, and it was the game
                                              // server that didn't link.
                                              if (OnComplete) OnComplete(isLinked, 0);
                                          });
        // Set while the request is under way; its reply then replaces this with the actual result.
        SetPreference(PLATFORM, true);
    };
    if (HasPlatformLogin()) return link();  // the game server didn't answer the last time
    // The player is still a guest here. `link` runs once the platform has given the account a
    // name.
    KiteHelper::bindAccount(link, [OnComplete](const std::string& status, const std::string& message) {
        DBG::Log("The platform has refused the login: {0} {1}", status, message);
        kiteLoginInProgress.Release();
        // The status arrives as text: "1004" becomes 1004, and anything that isn't a number
        // becomes -1.
        if (OnComplete) OnComplete(false, ParseNumber<int32_t>(status).value_or(-1));
    });
}

void SocialNetworkMgr::SoftConnect() {
    constexpr SocialNetwork PLATFORM = SocialNetwork::HVKITE;
    // The exchange clears the flag before sending, so several registered calls lead to one
    // request. A new conflict away from home sets it again.
    if (std::exchange(hasOtherCity, false))
        ServerHVMREST::NetworkLoginPlayer(Main::GetUserId(), PLATFORM, GetNetwork(PLATFORM), {});
}

void SocialNetworkMgr::OverwriteConnection(SocialNetwork network, int32_t otherCity,
                                           std::function<void(bool)> OnComplete) {
    // GetNetwork has an id only for HVKITE, so APPLE also ends here although it is meant for
    // recovery.
    if (!SocialNetworkExtensions::IsUsedForRecovery(network) || GetNetwork(network).empty())
        return DBG::Log("Tried to overwrite connection to network [{0}], but IsConnected() evaluated to false.",
                        ToText(network));
    ServerHVMREST::NetworkLoginPlayer(
        Main::GetUserId(), network, GetNetwork(network),
        [network, OnComplete = std::move(OnComplete)](bool isLinked) {
            if (isLinked) SetRegistered(network, true);
            if (OnComplete) OnComplete(isLinked);
        },
        otherCity);
}

// For FACEBOOK nothing is changed. For the others both flags are cleared before the reboot, so
// that the wish is already withdrawn when the game starts over.
void SocialNetworkMgr::DisconnectFrom(SocialNetwork network) {
    if (network == SocialNetwork::FACEBOOK) return;
    SetPreference(network, false);
    SetRegistered(network, false);
    if (network == SocialNetwork::HVKITE) Main::RequestKiteLogoutAndReboot(true);
}

}  // namespace game
