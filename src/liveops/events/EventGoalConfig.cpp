/*
 * Builds the goals and XP modifiers of an event from server records or from XML. Both paths end in
 * CanCount, and a rejected entry comes back as null, which the list functions leave out. The
 * server path is told by a flag whether it reads modifiers; the XML path takes a missing stage as
 * the sign of one.
 */
#include "liveops/events/EventGoalConfig.h"

#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/events/EventRequirements.h"
#include "liveops/events/EventStageConfig.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

// A modifier pays for each multiple of its amount.
bool CanCount(const EventGoalConfig& goal, bool isXPModifier) {
    // With an amount of 50, a count of 120 holds two multiples. An amount of 0 or less has no
    // usable multiples, so such a modifier is refused; a stage's goal may have it.
    if (!isXPModifier || goal.amountNeeded > 0) return true;
    DBG::Log("[EVENT] XP modifier {0} needs {1} of its stat, which nobody can count", DBG::ERROR, DBG::Main, goal.id,
             goal.amountNeeded);
    return false;
}

}  // namespace

std::shared_ptr<const EventGoalConfig> EventGoalConfig::GetByServer(const JsonValue& record, bool isXPModifier) {
    // If the requirements can't be read the goal is dropped, since without them it would seem open
    // to everybody.
    auto required = ReadEventRequirements(record["requirements"]);
    if (!required) return nullptr;
    const auto goal = std::make_shared<EventGoalConfig>();
    goal->id = record[isXPModifier ? "modifierID" : "goalID"].ToInt();
    goal->required = std::move(*required);
    // A stat that isn't text leaves the default tag.
    if (record["stat"].IsText()) goal->stat = Tag::GetTagFromString(*record["stat"].AsText());
    goal->expireTime = FromEpochMilliseconds(record["expiryTime"].ToLong());
    goal->amountNeeded = record["amount"].ToInt();
    goal->rp = record["rewardPoints"].ToInt();
    goal->xp = record["eventXP"].ToInt();
    return CanCount(*goal, isXPModifier) ? goal : nullptr;
}

EventGoalConfig::List EventGoalConfig::GetManyByServer(const JsonValue& records, bool isXPModifier) {
    List goals;
    for (const JsonValue& record : records.Items())
        if (auto goal = GetByServer(record, isXPModifier)) goals.push_back(std::move(goal));
    return goals;
}

std::shared_ptr<const EventGoalConfig> EventGoalConfig::GetByXml(const BXmlNode& node, const EventStageConfig* stage) {
    const auto goal = std::make_shared<EventGoalConfig>();
    goal->id = Util::BXmlInt(node, "id", 0);
    goal->stat = Util::BXmlTagEnum(node, "stat", TagEnum::NULL_TAG);
    goal->required = ReadEventRequirements(node);
    goal->amountNeeded = Util::BXmlInt(node, "amountNeeded", 0);
    goal->rp = Util::BXmlInt(node, "rp", 0);
    goal->xp = Util::BXmlInt(node, "xp", 0);
    // The time counts in hours from the stage's start: 48 means two days after it. A missing value
    // gives -1, and like 0 it sets no expiry. Modifiers have no stage to count from and don't
    // expire.
    const int32_t hours = Util::BXmlInt(node, "expireTime", -1);
    if (stage && hours > 0) goal->expireTime = stage->startTime + std::chrono::hours(hours);
    return CanCount(*goal, !stage) ? goal : nullptr;
}

EventGoalConfig::List EventGoalConfig::GetManyByXml(const BXmlNodeIterator& nodes, const EventStageConfig* stage) {
    List goals;
    for (const BXmlNode& node : nodes)
        if (auto goal = GetByXml(node, stage)) goals.push_back(std::move(goal));
    return goals;
}

std::string EventGoalConfig::GetXpString() const {
    return NumericFormatter::ToDelimitedString(xp) + std::string(UIMarkup::eventXPIcon);
}

}  // namespace game
