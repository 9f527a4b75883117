#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <vector>

#include "core/EventRequirement.h"
#include "core/collections/SmallerDictionary.h"
#include "liveops/events/EventRewardSource.h"
#include "liveops/offers/SaleItem.h"

namespace game {

struct BXmlNodeIterator;
struct EventConfig;

// A reward of the track, which the player reaches by reward points. Those for the event pass wait until it is bought.
struct EventRewardConfig final : IHasEventRequirements {
    int32_t id = 0;
    int32_t pointsNeeded = 0;
    std::set<EventRequirement> required;
    std::vector<SaleItem> rewards;  // windows show the first one

    using List = std::vector<std::shared_ptr<const EventRewardConfig>>;
    using Track = SmallerDictionary<int32_t, List>;  // by the points that they need: at most two at one place
    static std::shared_ptr<const EventRewardConfig> GetByServer(const JsonValue& record);  // null: it makes no sense
    static Track GetManyByServer(const JsonValue& records);
    static std::shared_ptr<const EventRewardConfig> GetByXml(const BXmlNode& node);
    static Track GetManyByXml(const BXmlNodeIterator& nodes);

    // Of the current event, by where they come from. Those of leaderboards have no ids.
    static const EventRewardConfig* GetRewardTrackConfig(int32_t id);
    static const std::vector<SaleItem>* GetRewardItems(EventRewardSource source, int32_t id);
    static const SaleItem* GetFirstRewardItem(EventRewardSource source, int32_t id);
    static int32_t GetNumRewardItems(EventRewardSource source, int32_t id);

    const std::set<EventRequirement>* requirements() const override { return &required; }
    bool NeedsEventPass() const { return required.contains(EventRequirement::EVENT_PASS); }
};

}  // namespace game
