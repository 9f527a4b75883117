#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "world/boosts/BoostEffectConfig.h"

namespace game {

// The paid pass of a live event. It unlocks the track's second row of rewards, more goals, and the boosts of the entity
// event_boost_funky, whose effects are replaced by those that the pass defines.
struct EventPassConfig {
    std::string id;  // also of the offer that sells it
    std::string iapIOS, iapAndroid, token;
    int32_t priceInCents = 0;
    std::vector<BoostEffectConfig> boosts;
    std::string title, subtitle;  // of the offer

    static EventPassConfig GetByServer(const JsonValue& record);  // may change event_boost_funky, too
    static EventPassConfig GetByXml(const BXmlNode& node);

    int GetStoreId() const;  // -1: no store sells it
    void UpdateFunkyBoostConfig() const;
};

}  // namespace game
