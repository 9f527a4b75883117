/*
 * Turns the XML nodes of war plans into config values and gives their texts. Control runs down the
 * tree: GetManyByXml reads the plans, a plan reads its tier children, and a tier reads its delta
 * children. Texts are kept as ids and looked up in LocMgr at each call.
 */
#include "social/war/WorldWarPlanConfig.h"

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "content/texts/LocMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"

namespace game {

WorldWarPlanTierConfig WorldWarPlanTierConfig::GetByXml(const BXmlNode& node) {
    // The braces fill the fields by position, so this order must stay that of the declaration.
    return {Util::BXmlInt(node, "id", 0), Util::BXmlInt(node, "bondsRequired", 0),
            Util::BXmlLocID(node, "description", "descriptionID", true),
            DeltaConfig::GetManyByXml(node.FindChildren("delta"))};
}

std::string WorldWarPlanTierConfig::GetDescription() const {
    return LocMgr::Get(descriptionID);
}

// A text names two or three amounts, or only the first.
std::string WorldWarPlanTierConfig::FormatDescription(const std::string& description) const {
    const auto amount = [this](size_t i) { return NumericFormatter::ToDelimitedString(effectDeltas[i].GetAmount()); };
    // An empty list needs its own case, because amount(0) would read past its end. Deltas of 5 and
    // 10 fill in both amounts; four deltas fill in just the first.
    switch (effectDeltas.size()) {
        case 0:
            return description;
        case 2:
            return TextFormat::Format(description, amount(0), amount(1));
        case 3:
            return TextFormat::Format(description, amount(0), amount(1), amount(2));
        default:
            return TextFormat::Format(description, amount(0));
    }
}

std::vector<WorldWarPlanConfig> WorldWarPlanConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<WorldWarPlanConfig>(nodes);
}

WorldWarPlanConfig WorldWarPlanConfig::GetByXml(const BXmlNode& node) {
    // Also filled by position. The first two are both TagEnum, so swapping them would still
    // compile.
    return {Util::BXmlTagEnum(node, "id", TagEnum::NULL_TAG),
            Util::BXmlTagEnum(node, "baseCostKey", TagEnum::NULL_TAG),
            Util::BXmlInt(node, "baseCostAmount", 0),
            Util::BXmlString(node, "sprite", ""),
            Util::BXmlLocID(node, "title", "titleID", true),
            ReadConfigs<WorldWarPlanTierConfig>(node.FindChildren("tier"))};
}

std::string WorldWarPlanConfig::GetTitle() const {
    return LocMgr::Get(titleID);
}

}  // namespace game
