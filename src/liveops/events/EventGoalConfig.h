#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/DateTime.h"
#include "core/EventRequirement.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
struct EventStageConfig;
class JsonValue;

// Something that a live event asks for: a stat and how much of it. A stage's goal is reached once. An XP modifier pays
// its event XP again and again.
struct EventGoalConfig final : IHasEventRequirements {
    int32_t id = 0;
    std::set<EventRequirement> required;
    TagEnum stat{};
    DateTime expireTime{};  // up to the epoch's start: it never expires
    int32_t amountNeeded = 0, rp = 0, xp = 0;

    using List = std::vector<std::shared_ptr<const EventGoalConfig>>;
    // Records with invalid values are left out and logged.
    static List GetManyByServer(const JsonValue& records, bool isXPModifier);
    static std::shared_ptr<const EventGoalConfig> GetByServer(const JsonValue& record, bool isXPModifier);
    static List GetManyByXml(const BXmlNodeIterator& nodes, const EventStageConfig* stage);
    static std::shared_ptr<const EventGoalConfig> GetByXml(const BXmlNode& node, const EventStageConfig* stage);

    const std::set<EventRequirement>* requirements() const override { return &required; }
    bool NeedsEventPass() const { return required.contains(EventRequirement::EVENT_PASS); }
    bool HasExpiry() const { return expireTime > DateTime(); }
    bool HasExpired(DateTime now) const { return HasExpiry() && expireTime < now; }
    std::string GetXpString() const;  // with its symbol
};

}  // namespace game
