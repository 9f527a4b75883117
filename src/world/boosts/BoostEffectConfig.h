#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
class PlayerModel;

// What a blessing, a coalition or a law does to one stat, and how its row looks.
struct BoostEffectConfig {
    PENDING("boosts: effects that the server sends, and those of a world war's enemy");
    TagEnum type{};  // the stat
    bool isPercent = false;
    std::string effectSpriteID;
    std::string effectTitle, effectDesc;  // ids of texts
    bool shouldShow = false, isUiNegative = false;
    int32_t amount = 0;
    int32_t min = 0, max = 0;  // of an effect that has a range

    static BoostEffectConfig GetByXml(const BXmlNode& node);
    static std::vector<BoostEffectConfig> GetManyByXml(const BXmlNodeIterator& nodes);

    int32_t GetCoalitionBoostedAmount(const PlayerModel& player) const;  // as technologies and laws raise it
};

}  // namespace game
