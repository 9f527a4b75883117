#pragma once

#include <string>
#include <vector>

#include "liveops/events/EventGoalConfig.h"
#include "liveops/offers/SaleItem.h"

namespace game {

struct EventConfig;

// A part of a live event: goals that count from its start on, and a reward for who reaches all of them.
struct EventStageConfig {
    int32_t id = 0;
    EventGoalConfig::List goals;
    DateTime startTime = MIN_DATE_TIME;
    std::string name;  // plain text
    std::vector<SaleItem> rewards;

    using List = std::vector<std::shared_ptr<const EventStageConfig>>;
    static EventStageConfig GetByServer(const JsonValue& record);
    static List GetManyByServer(const JsonValue& records);
    static EventStageConfig GetByXml(const BXmlNode& node, const EventConfig& event);
    static List GetManyByXml(const BXmlNodeIterator& nodes, const EventConfig& event);
};

}  // namespace game
