/*
 * Reads technologies from the configuration and answers questions about them. GetManyByXml builds
 * the table by id from GetByXml, and TryGet searches the table that the loaded game configuration
 * holds.
 */
#include "progression/TechConfig.h"

#include "app/Main.h"
#include "config/UtilBXml.h"
#include "content/GameConfig.h"
#include "content/LocMgr.h"

namespace game {

TechConfig::Table TechConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    Table techs;
    for (const BXmlNode& node : nodes) {
        auto tech = std::make_shared<const TechConfig>(GetByXml(node));
        techs.Set(tech->id, tech);
    }
    return techs;
}

TechConfig TechConfig::GetByXml(const BXmlNode& node) {
    TechConfig tech;
    tech.id = node.FindAttributeValue("id");
    tech.displayName = node.FindAttributeValue("displayName");
    tech.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    tech.nonPersistentDeltas =
        DeltaConfig::GetManyByXml(node.FindChild("nonPersistentPlayerDeltas").FindChildren("delta"));
    return tech;
}

const TechConfig* TechConfig::TryGet(const std::string& id) {
    // The table holds shared pointers, so a hit has to be unwrapped. The caller gets a plain
    // pointer that doesn't keep the technology alive.
    const auto* tech = Main::gameConfig().techs.Find(id);
    return tech ? tech->get() : nullptr;
}

std::string TechConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

// Several deltas may name the same stat and are summed: 5 and 10 give 15. A stat that no delta
// names gives 0.
int TechConfig::GetAmount(TagEnum tag) const {
    int amount = 0;
    for (const DeltaConfig& delta : nonPersistentDeltas)
        if (delta.tag == tag) amount += delta.GetAmount();
    return amount;
}

bool TechConfig::IsResearchedBy(const EntityController&) const {
    PENDING("the library: what it has researched");
    return false;
}

}  // namespace game
