#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
class JsonValue;
class PlayerModel;

// The effect of a blessing, a coalition or a law on one stat, and how its row looks.
struct BoostEffectConfig {
    TagEnum type{};  // the stat
    bool isPercent = false;
    std::string effectSpriteID;
    std::string effectTitle, effectDesc;  // ids of texts
    bool fromServer = false;
    bool shouldShow = false, isUiNegative = false;
    int32_t amount = 0;
    float growth = 1;          // factor on the amount for each age after the first
    int32_t min = 0, max = 0;  // of an effect that has a range

    static BoostEffectConfig GetByXml(const BXmlNode& node);
    static std::vector<BoostEffectConfig> GetManyByXml(const BXmlNodeIterator& nodes);

    // A value of the wrong kind keeps its default.
    static BoostEffectConfig GetByServer(const JsonValue& record);
    static std::vector<BoostEffectConfig> GetManyByServer(const JsonValue& records);

    bool operator==(const BoostEffectConfig& other) const;  // texts, picture and origin don't count
    uint32_t GetHashCode() const;

    int32_t GetAmountOfAge(const PlayerModel* player) const;                // null: of the first age
    int32_t GetCoalitionBoostedAmount(const PlayerModel& player) const;     // with bonuses from technologies and laws
    int32_t GetCoalitionBoostedAmountForBadGuys(bool hasParliament) const;  // for the enemy of a world war
};

}  // namespace game
