/*
 * Reads guided sequences from XML nodes into RailConfig objects and finds them again by id. A step
 * keeps its tags and a table of named strings, and steps are shared as constants, so a running
 * sequence can hold them while its counters live elsewhere. Absent attributes read as empty text
 * or 0, but a sequence without steps makes the reading fail.
 */
#include "liveops/rails/RailConfig.h"

#include <algorithm>
#include <stdexcept>

#include "app/Main.h"
#include "config/bxml/AttributeTable.h"
#include "content/gameconfig/GameConfig.h"

namespace game {

RailStepConfig RailStepConfig::GetByXml(const BXmlNode& node) {
    RailStepConfig step;
    for (const BXmlNode& tag : node.FindChild("tags").FindChildren("tag"))
        step.tags.push_back(Util::BXmlTagEnumNoEdit(tag, "value"));
    for (const BXmlNode& attrib : node.FindChild("attribs").FindChildren("attrib")) {
        const std::string name = Util::BXmlString(attrib, "name", "");
        if (name != "TALKING_HEAD_TEXT") {
            step.attribs.Set(name, Util::BXmlString(attrib, "value", ""));
            continue;
        }
        // The table holds strings, so the LocID is stored as a decimal number under a name of its
        // own. GetAttribInt("TALKING_HEAD_TEXT_ID") gives the number back.
        const LocID text = Util::BXmlLocID(attrib, "value", "valueID", true);
        step.attribs.Set("TALKING_HEAD_TEXT_ID", std::to_string(static_cast<int32_t>(text)));
    }
    return step;
}

bool RailStepConfig::HasTag(TagEnum tag) const {
    return std::ranges::find(tags, tag) != tags.end();
}

// The view points into this step's table, so it must not outlive the step's config.
std::string_view RailStepConfig::GetAttribValue(std::string_view name) const {
    const std::string* value = attribs.Find(name);
    return value ? std::string_view(*value) : std::string_view();
}

int32_t RailStepConfig::GetAttribInt(std::string_view name) const {
    return Util::ParseInt(GetAttribValue(name), 0);
}

RailConfig RailConfig::GetByXml(const BXmlNode& node) {
    RailConfig rail;
    rail.id = Util::BXmlString(node, "id", "");
    for (const BXmlNode& step : node.FindChildren("railStep"))
        rail.railSteps.push_back(std::make_shared<const RailStepConfig>(RailStepConfig::GetByXml(step)));
    // RailsRunner::Advance compares with back() of the steps, which is undefined for an empty
    // list.
    if (rail.railSteps.empty()) throw std::invalid_argument("expected at least one railStep");
    return rail;
}

std::vector<RailConfig> RailConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<RailConfig> rails;
    for (const BXmlNode& node : nodes)
        rails.push_back(ReadEntry("rail", node.FindAttributeValue("id"), [&] { return GetByXml(node); }));
    return rails;
}

const RailConfig* RailConfig::GetRailConfig(std::string_view id) {
    for (const auto& rail : Main::gameConfig().rails)
        if (rail->id == id) return rail.get();
    return nullptr;
}

}  // namespace game
