/*
 * Translates event requirements and reward sources between their enums and their names in the
 * data, and reads lists of requirements from JSON or BXml. One table for each enum serves both
 * directions, so a new value needs a single entry to be both written and read. The JSON reader can
 * reject a list, while the BXml reader always returns a set.
 */
#include "liveops/events/EventRequirements.h"

#include <utility>

#include "config/bxml/UtilBXml.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/events/EventRewardSource.h"

namespace game {
namespace {

constexpr std::pair<std::string_view, EventRequirement> REQUIREMENT_NAMES[] = {
    {"EVENT_PASS", EventRequirement::EVENT_PASS},
};

constexpr std::pair<std::string_view, EventRewardSource> SOURCE_NAMES[] = {
    {"NONE", EventRewardSource::NONE},
    {"REWARD_TRACK", EventRewardSource::REWARD_TRACK},
    {"STAGE", EventRewardSource::STAGE},
    {"GLOBAL_LEADERBOARD", EventRewardSource::GLOBAL_LEADERBOARD},
    {"GROUP_LEADERBOARD", EventRewardSource::GROUP_LEADERBOARD},
};

template <class Table, class E>
std::string_view NameIn(const Table& table, E wanted) {
    // A value that isn't in the table gives an empty view. The names are string literals, so the
    // views stay valid.
    for (const auto& [name, value] : table)
        if (value == wanted) return name;
    return {};
}

}  // namespace

std::string_view ToText(EventRequirement requirement) {
    return NameIn(REQUIREMENT_NAMES, requirement);
}

bool FromText(std::string_view name, EventRequirement& requirement) {
    return RVGUtil::FindEnumName(REQUIREMENT_NAMES, name, requirement);
}

std::string_view ToText(EventRewardSource source) {
    return NameIn(SOURCE_NAMES, source);
}

bool FromText(std::string_view name, EventRewardSource& source) {
    return RVGUtil::FindEnumName(SOURCE_NAMES, name, source);
}

std::optional<std::set<EventRequirement>> ReadEventRequirements(const JsonValue& names) {
    std::set<EventRequirement> requirements;
    for (const JsonValue& name : names.Items()) {
        EventRequirement requirement{};
        // One bad entry rejects the whole list: a known name followed by an unknown one gives
        // nullopt, not a set of one. An empty list gives an empty set, which means no requirement.
        if (!name.IsText() || !FromText(*name.AsText(), requirement)) {
            DBG::Log("[EVENT] Unknown requirement: {0}", DBG::ERROR, DBG::Main, name.ToText(name.KindName()));
            return std::nullopt;
        }
        requirements.insert(requirement);
    }
    return requirements;
}

std::set<EventRequirement> ReadEventRequirements(const BXmlNode& parent) {
    std::set<EventRequirement> requirements;
    // EVENT_PASS is passed as the default for the id. Repeated requirements collapse in the set.
    for (const BXmlNode& node : parent.FindChild("requirements").FindChildren("requirement"))
        requirements.insert(Util::BXmlEnum(node, "id", EventRequirement::EVENT_PASS));
    return requirements;
}

}  // namespace game
