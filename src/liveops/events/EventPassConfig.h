#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "world/boosts/BoostEffectConfig.h"

namespace game {

// The paid pass of a live event. Who holds it has the track's second row of rewards, more goals, and the boosts of the
// entity event_boost_funky, which take the pass's own effects.
struct EventPassConfig {
    std::string id;  // also of the offer that sells it
    std::string iapIOS, iapAndroid, token;
    int32_t priceInCents = 0;
    std::vector<BoostEffectConfig> boosts;
    std::string title, subtitle;  // of the offer

    static EventPassConfig GetByServer(const JsonValue& record);  // also changes the boost's entity, if it names boosts
    static EventPassConfig GetByXml(const BXmlNode& node);

    int GetStoreId() const;  // -1: no store sells it
    void UpdateFunkyBoostConfig() const;
};

}  // namespace game
