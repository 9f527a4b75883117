#include "services/platform/SocialNetworkMgr.h"

#include <algorithm>
#include <iterator>

#include "app/Main.h"
#include "app/saving/MainSaving.h"

namespace game {

namespace {
constexpr std::string_view SOCIAL_NETWORKS[] = {"FACEBOOK", "GOOGLEPLAY", "GAMECENTER", "HVKITE", "APPLE"};
JsonValue s_networkPreferences;  // a map, or nothing yet
}  // namespace

std::optional<SocialNetwork> ParseSocialNetwork(std::string_view name) {
    const auto* found = std::ranges::find(SOCIAL_NETWORKS, name);
    if (found == std::end(SOCIAL_NETWORKS)) return std::nullopt;
    return SocialNetwork{static_cast<int32_t>(found - std::begin(SOCIAL_NETWORKS))};
}

std::string_view ToText(SocialNetwork network) {
    return SOCIAL_NETWORKS[static_cast<size_t>(network)];
}

JsonValue SocialNetworkMgr::GetSaveObject() {
    return s_networkPreferences.IsMap() ? s_networkPreferences : JsonValue::MakeMap();
}

void SocialNetworkMgr::Load(const JsonValue& preferences) {
    s_networkPreferences = preferences.IsMap() ? preferences : JsonValue();
}

void SocialNetworkMgr::SetPreference(SocialNetwork network, bool isWanted) {
    s_networkPreferences.Set(ToText(network), isWanted);
    Main::SavePlayerModel();
}

}  // namespace game
