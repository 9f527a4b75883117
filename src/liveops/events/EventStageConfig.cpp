/*
 * Reads the stages of a live event from server JSON or from BXml. The list readers call the reader
 * for a single stage and put its result into a shared constant object, which progress data can
 * hold on to even after the event's list is gone. The server gives a stage's start as a moment,
 * BXml as a delay after the event's active date.
 */
#include "liveops/events/EventStageConfig.h"

#include "config/bxml/UtilBXml.h"
#include "core/io/JsonValue.h"
#include "liveops/events/EventConfig.h"

namespace game {

EventStageConfig EventStageConfig::GetByServer(const JsonValue& record) {
    EventStageConfig stage;
    stage.id = record["stageID"].ToInt();
    // Without a start time the stage keeps MIN_DATE_TIME, so EventStageData counts its goals from
    // the beginning.
    if (const auto start = record["startTime"].To<int64_t>()) stage.startTime = FromEpochMilliseconds(*start);
    if (record["displayName"].IsText()) stage.name = *record["displayName"].AsText();
    // Unreadable items leave the stage without rewards but keep its goals, whereas a track reward
    // would be dropped.
    stage.rewards = SaleItem::GetManyFromServer(record["rewardItems"]).value_or(std::vector<SaleItem>());
    stage.goals = EventGoalConfig::GetManyByServer(record["goals"], false);
    return stage;
}

EventStageConfig::List EventStageConfig::GetManyByServer(const JsonValue& records) {
    List stages;
    for (const JsonValue& record : records.Items())
        stages.push_back(std::make_shared<const EventStageConfig>(GetByServer(record)));
    return stages;
}

EventStageConfig EventStageConfig::GetByXml(const BXmlNode& node, const EventConfig& event) {
    EventStageConfig stage;
    stage.id = Util::BXmlInt(node, "id", 0);
    stage.name = Util::BXmlString(node, "name", "");
    // The delay is in hours: 48 starts the stage two days after activeDate.
    stage.startTime = event.activeDate + std::chrono::hours(Util::BXmlInt(node, "startDelay", 0));
    stage.goals = EventGoalConfig::GetManyByXml(node.FindChild("goals").FindChildren("goal"), &stage);
    for (const BXmlNode& item : node.FindChild("rewards").FindChildren("saleItem"))
        stage.rewards.push_back(SaleItem::GetFromXML(item));
    return stage;
}

EventStageConfig::List EventStageConfig::GetManyByXml(const BXmlNodeIterator& nodes, const EventConfig& event) {
    List stages;
    for (const BXmlNode& node : nodes)
        stages.push_back(std::make_shared<const EventStageConfig>(GetByXml(node, event)));
    return stages;
}

}  // namespace game
