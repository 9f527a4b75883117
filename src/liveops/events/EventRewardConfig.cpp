/*
 * Builds the reward track from server JSON or from BXml, and finds rewards of the current event by
 * source and id. Both readers feed AddToTrack, which groups the rewards by the points they need.
 * The lookups by source go through GetRewardItems, which chooses between stages and the track.
 * What they return points into the event's config, so it must not be kept beyond a sync, which may
 * replace the event.
 */
#include "liveops/events/EventRewardConfig.h"

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventRequirements.h"
#include "liveops/events/EventStageConfig.h"

namespace game {
namespace {

// A null reward, which GetByServer gives for an unusable record, leaves the track as it was.
// Example: of three rewards that need 50 points, the first two are kept in their order, and the
// third is logged and dropped.
void AddToTrack(EventRewardConfig::Track& track, std::shared_ptr<const EventRewardConfig> reward) {
    constexpr size_t MOST_AT_ONE_PLACE = 2;
    if (!reward) return;
    EventRewardConfig::List& place = track.GetOrAdd(reward->pointsNeeded);
    if (place.size() < MOST_AT_ONE_PLACE)
        place.push_back(std::move(reward));
    else
        DBG::Log("[EVENT] There are more than 2 rewards that need {0} rp!", DBG::WARN, DBG::Main, reward->pointsNeeded);
}

}  // namespace

std::shared_ptr<const EventRewardConfig> EventRewardConfig::GetByServer(const JsonValue& record) {
    auto required = ReadEventRequirements(record["requirements"]);
    auto items = SaleItem::GetManyFromServer(record["rewardItems"]);
    // The reward is dropped whole, since with an unread requirement it could look free to all
    // players.
    if (!required || !items) return nullptr;
    const auto reward = std::make_shared<EventRewardConfig>();
    reward->id = record["trackRewardID"].ToInt();
    reward->pointsNeeded = record["pointsNeeded"].ToInt();
    reward->required = std::move(*required);
    reward->rewards = std::move(*items);
    return reward;
}

EventRewardConfig::Track EventRewardConfig::GetManyByServer(const JsonValue& records) {
    Track track;
    for (const JsonValue& record : records.Items()) AddToTrack(track, GetByServer(record));
    return track;
}

std::shared_ptr<const EventRewardConfig> EventRewardConfig::GetByXml(const BXmlNode& node) {
    const auto reward = std::make_shared<EventRewardConfig>();
    reward->id = Util::BXmlInt(node, "trackRewardID", 0);
    reward->pointsNeeded = Util::BXmlInt(node, "pointsNeeded", 0);
    reward->required = ReadEventRequirements(node);
    for (const BXmlNode& item : node.FindChildren("saleItem")) reward->rewards.push_back(SaleItem::GetFromXML(item));
    return reward;
}

EventRewardConfig::Track EventRewardConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    Track track;
    for (const BXmlNode& node : nodes) AddToTrack(track, GetByXml(node));
    return track;
}

const EventRewardConfig* EventRewardConfig::GetRewardTrackConfig(int32_t id) {
    const auto& event = Main::gameConfig().eventConfig;
    return event ? event->FindTrackReward(id) : nullptr;
}

// Null means that there is no event, no such stage or track reward, or that the source is NONE or
// a leaderboard. A reward that exists without items gives an empty list instead, so
// GetFirstRewardItem has to check for both.
const std::vector<SaleItem>* EventRewardConfig::GetRewardItems(EventRewardSource source, int32_t id) {
    const auto& event = Main::gameConfig().eventConfig;
    if (source == EventRewardSource::STAGE) {
        const EventStageConfig* stage = event ? event->GetStageConfig(id) : nullptr;
        return stage ? &stage->rewards : nullptr;
    }
    const EventRewardConfig* reward = source == EventRewardSource::REWARD_TRACK ? GetRewardTrackConfig(id) : nullptr;
    return reward ? &reward->rewards : nullptr;
}

const SaleItem* EventRewardConfig::GetFirstRewardItem(EventRewardSource source, int32_t id) {
    const std::vector<SaleItem>* items = GetRewardItems(source, id);
    return items && !items->empty() ? &items->front() : nullptr;
}

// 0 stands for an unknown reward as well as for one without items.
int32_t EventRewardConfig::GetNumRewardItems(EventRewardSource source, int32_t id) {
    const std::vector<SaleItem>* items = GetRewardItems(source, id);
    return items ? static_cast<int32_t>(items->size()) : 0;
}

}  // namespace game
