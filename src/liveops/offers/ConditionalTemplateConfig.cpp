/*
 * Reads the looks from the game config into a map by id and hands them out as shared, read-only
 * objects. A missing attribute falls back to 0 or an empty text, so an incomplete node still
 * yields an entry.
 */
#include "liveops/offers/ConditionalTemplateConfig.h"

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"

namespace game {

ConditionalTemplateConfig::Map ConditionalTemplateConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    Map templates;
    for (const BXmlNode& node : nodes) {
        ConditionalTemplateConfig look;
        look.templateId = Util::BXmlInt(node, "id", 0);
        look.slotSprite = Util::BXmlString(node, "slotSprite", "");
        look.splashURL = Util::BXmlString(node, "url", "");
        look.bundleSize = Util::BXmlLong(node, "bundleSize", 0);
        look.titleID = Util::BXmlLocID(node, "title", "titleID", true);
        templates.Add(look.templateId, std::make_shared<const ConditionalTemplateConfig>(look));
    }
    return templates;
}

std::shared_ptr<const ConditionalTemplateConfig> ConditionalTemplateConfig::GetById(int32_t id) {
    // Find returns a pointer to the map's shared pointer, so both an unknown id and an empty entry
    // end as null.
    const auto* found = Main::gameConfig().conditionalTemplates.Find(id);
    return found ? *found : nullptr;
}

std::string ConditionalTemplateConfig::GetTitle() const {
    // Only the id is stored; the text is looked up at each call.
    return LocMgr::Get(titleID);
}

}  // namespace game
