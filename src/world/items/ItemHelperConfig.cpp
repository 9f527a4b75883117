/*
 * Reads one ItemEffect from each "effect" child and keeps them in the order of the nodes.
 */
#include "world/items/ItemHelperConfig.h"

#include "config/bxml/UtilBXml.h"

namespace game {

ItemHelperConfig::ItemHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& effect : node.FindChildren("effect"))
        effects.push_back({Util::BXmlTagEnum(effect, "tag", TagEnum::NULL_TAG),
                           Util::BXmlTagEnum(effect, "extra", TagEnum::NULL_TAG), Util::BXmlInt(effect, "amount", 0),
                           Util::BXmlString(effect, "artifactCategory", "ALL"),
                           Util::BXmlString(effect, "artifactQuality", "ALL"), Util::BXmlString(effect, "wing", "ALL"),
                           Util::BXmlInt(effect, "artifactLevel", 1)});
}

}  // namespace game
